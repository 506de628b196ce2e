/** The languages in which a user wants to read a text, with the best one first. */
export interface CoreLangPreference {
  current: string;
  parent?: string;
  fallback: string;
}

const ELEMENTS = /<(?:lang|span)[^>]+lang="([\w-]+)"[^>]*>(.*?)<\/(?:lang|span)>/gi;
const TAGS = /\{\s*mlang\s+([\w-]+(?:\s*,\s*[\w-]+)*)\s*\}(.*?)\{\s*mlang\s*\}/gi;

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
    const kept = text.replace(TAGS, (_, list: string, content: string) => {
      if (!list.split(',').some((code) => wanted.includes(normalise(code.trim())))) return '';
      isFound = true;
      return content;
    });
    return isFound ? kept : undefined;
  };
  return keep(current, parent) ?? keep('other', parent) ?? text.replace(TAGS, '');
}
