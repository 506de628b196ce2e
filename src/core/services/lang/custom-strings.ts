/** A text that a site has set for a key in one language. */
export interface CoreLangCustomString {
  key: string;
  text: string;
  lang: string;
}

// Keys that have been renamed. Older sites still use the old ones.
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
  return lines
    .split(/\r\n|\r|\n/)
    .map((line) => line.split('|').map((part) => part.trim()))
    .filter((parts) => parts.length >= 3)
    .map(([key, text, lang]) => ({
      key: FORMER_KEYS.reduce((name, [former, present]) => name.replace(former, present), key),
      text,
      lang: lang.replace(/_/g, '-'),
    }));
}

/** Replaces the placeholders that sites use by those of the app's texts. */
export function convertPlaceholders(text: string): string {
  return text
    .replace(/\$a->/g, '$a.')
    .replace(/\{([^ }]+)\}/g, '{{$1}}')
    .replace(/\{\{\{([^ }]+)\}\}\}/g, '{{$1}}');
}
