/*
 * Answers the requests of blocks for the starred courses of a user and for the activities used
 * last. Both start from the courses of the user. There is no separate log of visits: the time of
 * the last use is taken from the completion data.
 */
import { completionOf } from '../data/completion';
import { typeOf } from '../data/module-types';
import { toHtml } from '../escape';
import { type SiteFunctions, siteFunction } from '../function';
import { int, optional } from '../parameters';
import { coursesOf, describeOwnCourse } from './courses';

const RECENT_ITEMS = 9;

/** Functions that blocks call. */
export const blocks: SiteFunctions = {
  block_starredcourses_get_starred_courses: siteFunction(
    { limit: optional(int), offset: optional(int) },
    (_, context) =>
      coursesOf(context)
        .map((course) => describeOwnCourse(course, context))
        .filter(({ isfavourite }) => isfavourite),
  ),

  block_recentlyaccesseditems_get_recent_items: siteFunction({ limit: optional(int) }, (_, context) => {
    const { site, user } = context;
    const items = coursesOf(context).flatMap((course) => {
      // Modules without a completion record get the time 0, which marks them as never used.
      const completion = completionOf(site, user, course);
      return course.sections
        .flatMap(({ modules }) => modules)
        .map((module) => ({ course, module, time: completion.get(module.id)?.time ?? 0 }));
    });
    // Unused modules are dropped before the list is cut, so they can't take one of the nine
    // places. The names are rendered last, for the remaining items only.
    return items
      .filter(({ time }) => time)
      .sort((a, b) => b.time - a.time)
      .slice(0, RECENT_ITEMS)
      .map(({ course, module, time }) => ({
        id: module.id,
        courseid: course.id,
        cmid: module.id,
        userid: user.id,
        modname: module.modname,
        name: toHtml(module.name),
        coursename: toHtml(course.fullname),
        timeaccess: time,
        viewurl: `${site.url}/mod/${module.modname}/view.php?id=${module.id}&amp;forceview=1`,
        courseviewurl: `${site.url}/course/view.php?id=${course.id}`,
        icon: `<img class="icon" alt="" title="${typeOf(module.modname).name}" src="${site.url}/theme/image.php/boost/${module.modname}/1/monologo">`,
        purpose: typeOf(module.modname).purpose,
      }));
  }),
};
