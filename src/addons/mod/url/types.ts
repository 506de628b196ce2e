/** A URL activity in the answer of "mod_url_get_urls_by_courses". */
export interface AddonModUrlUrl {
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  intro: string;
  /** The address as a teacher has typed it. The one to open is in the contents of the course module. */
  externalurl: string;
  /** One of the display codes in `CoreConstants`. */
  display: number;
  /** `AddonModUrlDisplayOptions`, serialised. */
  displayoptions?: string;
}

export interface AddonModUrlDisplayOptions {
  printintro: unknown;
}
