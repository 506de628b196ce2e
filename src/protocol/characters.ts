// Old databases can't store characters that take four bytes. Most of these are emoji.
const REFUSED_CHARACTERS = /[\u{10000}-\u{10FFFF}]/gu;

/**
 * Whether the text has characters that a site with an old database refuses. The error code is "dmlwriteexception" then.
 */
export function hasRefusedCharacters(text: string): boolean {
  return text.search(REFUSED_CHARACTERS) >= 0;
}

export function withoutRefusedCharacters(text: string): string {
  return text.replace(REFUSED_CHARACTERS, '');
}
