/**
 * Parses JSON. If the text can't be parsed, answers the default.
 *
 * @param logErrorFn Called with the error if the text can't be parsed.
 */
export function parseJSON<T>(json: string, defaultValue?: T, logErrorFn?: (error: unknown) => void): T {
  try {
    return JSON.parse(json) as T;
  } catch (error) {
    logErrorFn?.(error);
    return defaultValue as T;
  }
}

/** Reads data that a site has serialised with PHP. Answers nothing if the text can't be read. */
export function unserialize<T = Record<string, unknown>>(text: string): T | undefined {
  try {
    return new Unserializer(text).read() as T;
  } catch {
    return undefined;
  }
}

/** Cleans a site's list of disabled features. The result only has their names, separated by commas. */
export function treatDisabledFeatures(features: string): string {
  return features
    .split(/[,\r\n]/)
    .map((name) => name.trim())
    .filter((name) => !!name)
    .join(',');
}

class Unserializer {
  /** As bytes, since PHP gives the lengths of texts in bytes. */
  private readonly bytes: Uint8Array;
  private position = 0;

  constructor(text: string) {
    this.bytes = new TextEncoder().encode(text);
  }

  /** Reads the value at the current position, and moves the position behind it. */
  read(): unknown {
    const type = this.textUntil(/[:;]/);
    switch (type) {
      case 'N':
        return null;
      case 'b':
        return this.textUntil(/;/) === '1';
      case 'i':
      case 'd':
        return Number(this.textUntil(/;/));
      case 's':
        return this.readText(';');
      case 'a':
        return this.readMembers();
      case 'O':
        // the name of the class
        this.readText(':');
        return this.readMembers();
      default:
        throw new Error(`Unknown type ${type}`);
    }
  }

  private readMembers(): Record<string, unknown> {
    const count = Number(this.textUntil(/:/));
    const members: Record<string, unknown> = {};
    // the opening brace
    this.position++;
    for (let index = 0; index < count; index++) {
      const name = String(this.read());
      members[name] = this.read();
    }
    // the closing brace
    this.position++;
    return members;
  }

  private readText(end: string): string {
    const length = Number(this.textUntil(/:/));
    const start = this.position + 1;
    this.position = start + length + 1;
    if (String.fromCharCode(this.bytes[this.position++]) !== end) throw new Error('A text has another length');
    return new TextDecoder().decode(this.bytes.subarray(start, start + length));
  }

  private textUntil(end: RegExp): string {
    let text = '';
    for (;;) {
      if (this.position >= this.bytes.length) throw new Error('Unexpected end');
      const character = String.fromCharCode(this.bytes[this.position++]);
      if (end.test(character)) return text;
      text += character;
    }
  }
}
