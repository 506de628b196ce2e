/** The languages in which a user wants to read a text, with the best one first. */
export interface CoreLangPreference {
  current: string;
  parent?: string;
  fallback: string;
}

const ELEMENTS = /<(?:lang|span)[^<>]+lang="([\w-]+)"[^<>]*>(.*?)<\/(?:lang|span)>/gi;
const OPENING_TAG = /\{\s*mlang\s+([\w-]+(?:\s*,\s*[\w-]+)*)\s*\}/gi;
const CLOSING_TAG = /(\{\s*mlang\s*\})/i;
const LINE_BREAK = /[\n\r\u2028\u2029]/;

function normalise(code: string): string {
  return code.toLowerCase().replace(/_/g, '-');
}

/** Keeps one language of a text that has an element with a `lang` attribute for each of them. */
export function filterLanguageElements(text: string, { current, parent, fallback }: CoreLangPreference): string {
  const codes = [...text.matchAll(ELEMENTS)].map(([, code]) => normalise(code));
  const kept = [current, parent, fallback, codes[0]].find((code) => code && codes.includes(code));
  return kept
    ? text.replace(ELEMENTS, (_, code: string, content: string) => (normalise(code) === kept ? content : ''))
    : text;
}

/** Keeps one language of a text that has each of them between "{mlang en}" and "{mlang}". */
export function filterLanguageTags(text: string, { current, parent }: CoreLangPreference): string {
  const keep = (...wanted: (string | undefined)[]): string | undefined => {
    let isFound = false;
    const kept = replaceTagged(text, (list, content) => {
      if (!list.split(',').some((code) => wanted.includes(normalise(code.trim())))) return '';
      isFound = true;
      return content;
    });
    return isFound ? kept : undefined;
  };
  // who has a phone from the United States also reads what is marked as English
  const english = current.startsWith('en-') ? 'en' : undefined;
  return keep(current, parent) ?? keep(english) ?? keep('other', parent) ?? replaceTagged(text, () => '');
}

/**
 * Replaces each part of a line that stands between two tags, together with these. A single regular expression would take
 * minutes for a long text whose tags are never closed.
 */
function replaceTagged(text: string, replace: (list: string, content: string) => string): string {
  const parts = text.split(CLOSING_TAG);
  let result = '';
  for (let index = 0; index < parts.length; index += 2) {
    const [part, closing = ''] = parts.slice(index, index + 2);
    const lastLine = part.split(LINE_BREAK).pop()!;
    const opening = [...part.matchAll(OPENING_TAG)].find(
      (tag) => closing && tag.index + tag[0].length >= part.length - lastLine.length,
    );
    result += opening
      ? part.slice(0, opening.index) + replace(opening[1], part.slice(opening.index + opening[0].length))
      : part + closing;
  }
  return result;
}
