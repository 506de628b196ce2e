/** A text that a site has for a key in a language. */
export interface CoreLangCustomString {
  key: string;
  text: string;
  lang: string;
}

// How sites that are older than a key's present name write it.
const FORMER_KEYS: readonly [RegExp, string][] = [
  [/^qz\.core/, 'core'],
  [/^qz\./, 'core.'],
  [/^qza\./, 'addon.'],
  [/^core\.sidemenu/, 'core.mainmenu'],
  [/^addon\.grades/, 'core.grades'],
  [/^addon\.participants/, 'core.user'],
];

/** Reads lines of the form "key|text|language". Others are left out. */
export function parseCustomStrings(lines: string): CoreLangCustomString[] {
  return lines.split(/\r\n|\r|\n/).map((line) => line.split('|').map((part) => part.trim())).filter((parts) => parts.length >= 3)
    .map(([key, text, lang]) => ({
      key: FORMER_KEYS.reduce((name, [former, present]) => name.replace(former, present), key),
      text,
      lang: lang.replace(/_/g, '-'),
    }));
}

/** A text with the placeholders of the server as one with those of the catalogue. */
export function convertPlaceholders(text: string): string {
  return text
    .replace(/\$a->/g, '$a.')
    .replace(/\{([^ }]+)\}/g, '{{$1}}')
    .replace(/\{\{\{([^ }]+)\}\}\}/g, '{{$1}}');
}
