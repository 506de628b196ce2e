/** A text that replaces one of the app. */
export interface CoreLangStringEntry {
  value: string;
  /** The app's own text, if there is one. */
  original?: string;
  /** Whether `value` is shown at the moment. */
  applied: boolean;
}

/** Entries by language, then by key. */
export type CoreLangStrings = Record<string, Record<string, CoreLangStringEntry>>;

/** Texts by key. */
export type CoreLangTable = Record<string, string>;

/** "app" writes "pt-br", "lms" writes "pt_br" as the sites do. */
export type CoreLangFormat = 'app' | 'lms';
