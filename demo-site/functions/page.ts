/*
 * Serves page activities through the shared activity helpers, adding the fields that are the same
 * for all pages.
 */
import { byCourses, view } from '../activities';
import type { SiteFunctions } from '../function';

/**
 * Worked out once on loading, so the time stays the same between calls.
 */
const changed = Math.floor(Date.now() / 1000) - 3 * 86400;

export const page: SiteFunctions = {
  mod_page_get_pages_by_courses: byCourses('page', 'pages', () => ({
    contentformat: 1,
    revision: 1,
    timemodified: changed,
  })),
  mod_page_view_page: view('page', 'pageid'),
};
