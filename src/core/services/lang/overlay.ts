import type { TranslateStore } from '@ngx-translate/core';
import type { CoreLangStrings, CoreLangTable } from './types';

/** The catalogue's own table of a language, if it is loaded. What is written into it is shown. */
export function loadedTable(store: TranslateStore, lang: string): CoreLangTable | undefined {
  return store.hasTranslationFor(lang) ? store.getTranslations(lang) as CoreLangTable : undefined;
}

/** Records a text, and shows it when the language is loaded. */
export function loadString(store: TranslateStore, strings: CoreLangStrings, lang: string, key: string, value: string): void {
  const table = loadedTable(store, lang);
  const entries = strings[lang] ??= {};
  const known = entries[key];
  if (!table) {
    entries[key] = { value, applied: false };
    return;
  }

  // what a second text for the same key replaces is the first one, not the catalogue's
  entries[key] = { value, original: known?.applied ? known.original : table[key], applied: true };
  table[key] = value;
}

/**
 * Shows the texts that are not shown yet. Answers whether there were any.
 *
 * @param above Texts that win over these.
 */
export function applyStrings(store: TranslateStore, strings: CoreLangStrings, lang: string, above: CoreLangStrings = {}): boolean {
  const waiting = Object.entries(strings[lang] ?? {}).filter(([key, entry]) => !entry.applied && !above[lang]?.[key]);
  if (!waiting.length || !loadedTable(store, lang)) return false;

  waiting.forEach(([key, { value }]) => loadString(store, strings, lang, key, value));
  return true;
}

/** Gives the catalogue its own texts back. */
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
