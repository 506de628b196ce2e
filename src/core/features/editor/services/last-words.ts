import type { CoreEditorOfflineProvider } from './editor-offline';

const STORAGE_KEY = 'last-words';

/** A text that somebody was writing when the page went, as `saveDraft` gets it. */
export type CoreEditorLastWords = Parameters<CoreEditorOfflineProvider['saveDraft']>;

/**
 * When the page goes, as with a reload, its databases go with it. Only what is stored without waiting is still stored,
 * so the last words of a text lie here until the next start.
 */
export const CoreEditorLastWords = {
  keep(words: CoreEditorLastWords): void {
    store([...this.getAll(), words]);
  },

  /** To be called when the drafts have them. */
  forget(words: CoreEditorLastWords): void {
    const json = JSON.stringify(words);
    store(this.getAll().filter((other) => JSON.stringify(other) !== json));
  },

  /** They were written, and sent right after that: the next start sends them, and must not offer them again. */
  forgetSent(texts: string[], sentFrom: string): void {
    store(
      this.getAll().filter(([, , , , , text, , siteId]) => siteId !== sentFrom || !texts.includes(text?.trim() ?? '')),
    );
  },

  getAll: (): CoreEditorLastWords[] => JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '[]') as CoreEditorLastWords[],
};

function store(all: CoreEditorLastWords[]): void {
  try {
    if (all.length) localStorage.setItem(STORAGE_KEY, JSON.stringify(all));
    else localStorage.removeItem(STORAGE_KEY);
  } catch {
    // the text is too long for this storage, and the draft has most of it
  }
}
