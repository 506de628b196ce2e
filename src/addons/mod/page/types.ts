import type { CoreWSFile } from '@/core/services/file-helper';

/** A page in the answer of "mod_page_get_pages_by_courses". */
export interface AddonModPagePage {
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  intro: string;
  introfiles?: CoreWSFile[];
  /** `AddonModPageDisplayOptions`, serialised. */
  displayoptions?: string;
  /** In seconds. */
  timemodified?: number;
}

/** What is shown around the text of a page. */
export interface AddonModPageDisplayOptions {
  printintro: unknown;
  printlastmodified: unknown;
}
