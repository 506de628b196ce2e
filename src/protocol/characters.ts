// Databases set up long ago take no character of more than three bytes: emoji above all.
const REFUSED_CHARACTERS = /[\u{10000}-\u{10FFFF}]/gu;

/** Whether a site with an old database refuses the text, with the code "dmlwriteexception". */
export function hasRefusedCharacters(text: string): boolean {
  return text.search(REFUSED_CHARACTERS) >= 0;
}

export function withoutRefusedCharacters(text: string): string {
  return text.replace(REFUSED_CHARACTERS, '');
}
