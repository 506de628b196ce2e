/*
 * Lists `url` modules by course with the link that `linkOf` gives, and leaves lookup and viewing
 * to shared helpers.
 */
import { byCourses, view } from '../activities';
import { linkOf } from '../data/module-contents';
import type { SiteFunctions } from '../function';

export const url: SiteFunctions = {
  mod_url_get_urls_by_courses: byCourses('url', 'urls', (module, { site }) => ({
    externalurl: linkOf(module, site),
    display: 0,
    displayoptions: 'a:1:{s:10:"printintro";i:1;}',
  })),
  mod_url_view_url: view('url', 'urlid'),
};
