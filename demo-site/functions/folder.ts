/*
 * Lists folders with the same fixed display settings for each, and records views of them.
 */
import { byCourses, view } from '../activities';
import type { SiteFunctions } from '../function';

export const folder: SiteFunctions = {
  mod_folder_get_folders_by_courses: byCourses('folder', 'folders', () => ({ display: 0, showexpanded: 1 })),
  mod_folder_view_folder: view('folder', 'folderid'),
};
