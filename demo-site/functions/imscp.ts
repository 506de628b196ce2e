/*
 * Lists the imscp activities of courses, each with revision 1 and keepold 1.
 */
import { byCourses, view } from '../activities';
import type { SiteFunctions } from '../function';

export const imscp: SiteFunctions = {
  mod_imscp_get_imscps_by_courses: byCourses('imscp', 'imscps', () => ({ revision: 1, keepold: 1 })),
  mod_imscp_view_imscp: view('imscp', 'imscpid'),
};
