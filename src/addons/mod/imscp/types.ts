import type { CoreWSFile } from '@/core/services/file-helper';

/** A content package in the answer of "mod_imscp_get_imscps_by_courses". */
export interface AddonModImscpImscp {
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  intro: string;
  introfiles?: CoreWSFile[];
}

/** A page of the package in the order in which they are read. */
export interface AddonModImscpFlatItem {
  /** Path of the page in the package. Empty for headings. */
  href: string;
  title: string;
  /** How deep the page stands in the table of contents. */
  level: number | string;
}

export interface AddonModImscpTocEntry extends AddonModImscpFlatItem {
  subitems?: AddonModImscpTocEntry[];
}
