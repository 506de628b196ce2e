import type { TranslateStore } from '@ngx-translate/core';
import type { CoreLangStrings, CoreLangTable } from './types';

/** The translation library's table for a language, if it is loaded. Changes in it are shown. */
export function loadedTable(store: TranslateStore, lang: string): CoreLangTable | undefined {
  return store.hasTranslationFor(lang) ? (store.getTranslations(lang) as CoreLangTable) : undefined;
}

/** Stores a text. It is shown as soon as its language is loaded. */
export function loadString(
  store: TranslateStore,
  strings: CoreLangStrings,
  lang: string,
  key: string,
  value: string,
): void {
  const table = loadedTable(store, lang);
  const entries = (strings[lang] ??= {});
  const known = entries[key];
  if (!table) {
    entries[key] = { value, applied: false };
    return;
  }

  // If there was another text for the same key before, its original is kept, which is the app's own text.
  entries[key] = { value, original: known?.applied ? known.original : table[key], applied: true };
  table[key] = value;
}

/**
 * Shows the texts that are not shown yet. Answers whether there were any.
 *
 * @param above Texts that are preferred to these.
 */
export function applyStrings(
  store: TranslateStore,
  strings: CoreLangStrings,
  lang: string,
  above: CoreLangStrings = {},
): boolean {
  const waiting = Object.entries(strings[lang] ?? {}).filter(([key, entry]) => !entry.applied && !above[lang]?.[key]);
  if (!waiting.length || !loadedTable(store, lang)) return false;

  waiting.forEach(([key, { value }]) => loadString(store, strings, lang, key, value));
  return true;
}

/** Restores the app's own texts. */
export function unloadStrings(store: TranslateStore, strings: CoreLangStrings): void {
  for (const [lang, entries] of Object.entries(strings)) {
    const table = loadedTable(store, lang);
    if (!table) continue;

    for (const [key, entry] of Object.entries(entries)) {
      if (!entry.applied) continue;
      if (entry.original) table[key] = entry.original;
      else delete table[key];
      entry.applied = false;
    }
  }
}
