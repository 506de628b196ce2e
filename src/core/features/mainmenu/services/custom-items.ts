import type { CoreCustomMenuItemLocalization } from '@/core/environment';
import type { CoreMainMenuCustomItem } from '../types';

interface LocalizedItem {
  url: string;
  type: string;
  /** Label and icon, by language. */
  texts: Map<string, { label: string; icon: string }>;
}

/** Added to a language whose texts must not be used for other languages. */
const ONLY = '_only';
const ANY_LANGUAGE = 'none';

/**
 * Reads the entries that a site adds to the menu. Each line is "label|URL|type|language|icon". Lines with the same URL
 * and type are one entry in several languages.
 */
export function parseCustomItems(lines: string, language: string, defaultLanguage: string): CoreMainMenuCustomItem[] {
  const items = new Map<string, LocalizedItem>();
  for (const line of lines.split(/\r\n|\r|\n/)) {
    const [label, url, type, lang, icon] = line.split('|').map((part) => part.trim());
    if (!label || !url || !type) continue;

    const key = `${url}#${type}`;
    const item = items.get(key) ?? { url, type, texts: new Map() };
    item.texts.set((lang || ANY_LANGUAGE).toLowerCase(), {
      label,
      icon: icon || (type === 'embedded' ? 'fa-expand' : 'fa-link'),
    });
    items.set(key, item);
  }

  const siteLanguage = language.replace('-', '_');
  const preferred = [language, siteLanguage, language + ONLY, siteLanguage + ONLY, ANY_LANGUAGE, defaultLanguage];
  return [...items.values()].flatMap(({ url, type, texts }) => {
    const found = preferred.find((code) => texts.has(code)) ?? [...texts.keys()].find((code) => !code.includes(ONLY));
    return found === undefined ? [] : { url, type, ...texts.get(found)! };
  });
}

/** The entries of the app's configuration. Those without a label in this or the default language are left out. */
export function localizeConfiguredItems(
  items: CoreCustomMenuItemLocalization[],
  language: string,
  defaultLanguage: string,
): CoreMainMenuCustomItem[] {
  return items.flatMap(({ label: labels, icon = '', ...item }) => {
    const label = typeof labels === 'string' ? labels : (labels[language] ?? labels[defaultLanguage]);
    return label === undefined ? [] : { ...item, icon, label };
  });
}
