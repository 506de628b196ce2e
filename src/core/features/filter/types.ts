/** A place of the site that a text belongs to. */
export interface CoreFilterContext {
  /** "system", "user", "coursecat", "course", "module" or "block". */
  contextlevel: string;
  /** Id of the course, activity and so on; 0 for the system. */
  instanceid: number;
}

/** A filter of a context, as the site describes it. */
export interface CoreFilterRecord extends CoreFilterContext {
  /** The site's id of the context; -1 when the app has made the record. */
  contextid: number;
  /** The site's name of the filter, such as "multilang". */
  filter: string;
  /** One of `CoreFilterState`. */
  localstate: number;
  /** The state in the contexts above: on or off. */
  inheritedstate: number;
}

export enum CoreFilterState {
  ON = 1,
  INHERIT = 0,
  OFF = -1,
}

/** Filters by context level and instance id. */
export type CoreFilterClassified = Record<string, Record<number, CoreFilterRecord[]>>;

/** What is to be done with a text. */
export interface CoreFilterFormatTextOptions {
  contextLevel?: string;
  instanceId?: number;
  /** Whether to apply the filters. */
  filter?: boolean;
  /** Whether to remove all tags. */
  clean?: boolean;
  /** Whether to put a cleaned text on one line. */
  singleLine?: boolean;
  /** Number of characters to keep. */
  shortenLength?: number;
  /** Text to mark. */
  highlight?: string;
  /** Course that the text belongs to. */
  courseId?: number;
  /** Whether the site sent the text without filtering it. */
  wsNotFiltered?: boolean;
}
