import type { CoreCustomMenuItemLocalization } from '@/core/environment';
import type { CoreMainMenuCustomItem } from '../types';

interface LocalizedItem {
  url: string;
  type: string;
  /** Label and icon, by language. */
  texts: Map<string, { label: string; icon: string }>;
}

/** Marks a language whose text is of no use in other languages. */
const ONLY = '_only';
const ANY_LANGUAGE = 'none';

/**
 * Reads the lines in which a site describes its items: "label|URL|type|language|icon". Lines with the same URL and type are one item in
 * several languages.
 */
export function parseCustomItems(lines: string, language: string, defaultLanguage: string): CoreMainMenuCustomItem[] {
  const items = new Map<string, LocalizedItem>();
  for (const line of lines.split(/\r\n|\r|\n/)) {
    const [label, url, type, lang, icon] = line.split('|').map((part) => part.trim());
    if (!label || !url || !type) continue;

    const key = `${url}#${type}`;
    const item = items.get(key) ?? { url, type, texts: new Map() };
    item.texts.set((lang || ANY_LANGUAGE).toLowerCase(), { label, icon: icon || (type === 'embedded' ? 'fa-expand' : 'fa-link') });
    items.set(key, item);
  }

  const siteLanguage = language.replace('-', '_');
  const preferred = [language, siteLanguage, language + ONLY, siteLanguage + ONLY, ANY_LANGUAGE, defaultLanguage];
  return [...items.values()].flatMap(({ url, type, texts }) => {
    const found = preferred.find((code) => texts.has(code)) ?? [...texts.keys()].find((code) => !code.includes(ONLY));
    return found === undefined ? [] : { url, type, ...texts.get(found)! };
  });
}

/** The items of the app's configuration that have a label in the language, or in the default one. */
export function localizeConfiguredItems(
  items: CoreCustomMenuItemLocalization[], language: string, defaultLanguage: string,
): CoreMainMenuCustomItem[] {
  return items.flatMap(({ label: labels, icon = '', ...item }) => {
    const label = typeof labels === 'string' ? labels : labels[language] ?? labels[defaultLanguage];
    return label === undefined ? [] : { ...item, icon, label };
  });
}
