import type { CoreWSFile } from '@/core/services/file-helper';

/** A file resource in the answer of "mod_resource_get_resources_by_courses". */
export interface AddonModResourceResource {
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  intro: string;
  introfiles?: CoreWSFile[];
  /** One of the display codes in `CoreConstants`. */
  display?: number;
  /** `AddonModResourceDisplayOptions`, serialised. */
  displayoptions?: string;
}

/** What is told of the file beside its name. */
export interface AddonModResourceDisplayOptions {
  printintro: unknown;
  showsize: unknown;
  showtype: unknown;
  showdate: unknown;
  filedetails: AddonModResourceFileDetails;
}

export interface AddonModResourceFileDetails {
  /** In bytes. */
  size?: number;
  /** What the type is called. */
  type?: string;
  extension?: string;
  mimetype?: string;
  /** In seconds; only one of the two. */
  modifieddate?: number;
  uploadeddate?: number;
}
