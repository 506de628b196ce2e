/*
 * Lists the labels of courses through byCourses, adding no fields here.
 */
import { byCourses } from '../activities';
import type { SiteFunctions } from '../function';

export const label: SiteFunctions = {
  mod_label_get_labels_by_courses: byCourses('label', 'labels'),
};
