import type { CoreWSFile } from '@/core/services/file-helper';

/** A label in the answer of "mod_label_get_labels_by_courses". */
export interface AddonModLabelLabel {
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  /** All that there is to see, as HTML. */
  intro: string;
  introfiles?: CoreWSFile[];
}
