/** The part of the site to which a text belongs. */
export interface CoreFilterContext {
  /** "system", "user", "coursecat", "course", "module" or "block". */
  contextlevel: string;
  /** Id of the course, activity and so on; 0 for the system. */
  instanceid: number;
}

/** A filter of a context, as the site describes it. */
export interface CoreFilterRecord extends CoreFilterContext {
  /** Id of the context on the site; -1 when the app has created the record. */
  contextid: number;
  /** The site's name of the filter, such as "multilang". */
  filter: string;
  /** One of `CoreFilterState`. */
  localstate: number;
  /** The state in the context above: on or off. */
  inheritedstate: number;
}

export enum CoreFilterState {
  ON = 1,
  INHERIT = 0,
  OFF = -1,
}

/** Filters by context level and instance id. */
export type CoreFilterClassified = Record<string, Record<number, CoreFilterRecord[]>>;

/** Options for preparing a text. */
export interface CoreFilterFormatTextOptions {
  contextLevel?: string;
  instanceId?: number;
  /** Whether to apply the filters. */
  filter?: boolean;
  /** Whether to remove all tags. */
  clean?: boolean;
  /** Whether a text without tags is put on a single line. */
  singleLine?: boolean;
  /** The largest number of characters. */
  shortenLength?: number;
  /** Words that are marked in the text. */
  highlight?: string;
  /** Course that the text belongs to. */
  courseId?: number;
  /** Whether the site has sent the text without applying its filters. */
  wsNotFiltered?: boolean;
}
