/** A text that was laid over the catalogue. */
export interface CoreLangStringEntry {
  value: string;
  /** The catalogue's own text, when there was one. */
  original?: string;
  /** Whether the catalogue holds `value` now. */
  applied: boolean;
}

/** Entries by language, then by key. */
export type CoreLangStrings = Record<string, Record<string, CoreLangStringEntry>>;

/** Texts by key. */
export type CoreLangTable = Record<string, string>;

/** "app" writes "pt-br", "lms" writes "pt_br" as the sites do. */
export type CoreLangFormat = 'app' | 'lms';
