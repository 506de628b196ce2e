import { enterCourse } from '../course-access';
import { type SiteFunctions, siteFunction } from '../function';
import { int, listOf, optional } from '../parameters';
import { SITE_HOME } from '../data/courses';

export const forum: SiteFunctions = {
  mod_forum_get_forums_by_courses: siteFunction({ courseids: optional(listOf(int), []) }, ({ courseids }, context) =>
    courseids.map((id) => enterCourse(id, context)).flatMap((course) => course.sections.flatMap(({ modules }) => modules)
      .filter(({ modname }) => modname === 'forum')
      .map(({ id, instance, name, description = '' }) => ({
        id: instance, cmid: id, course: course.id, type: course.id === SITE_HOME ? 'news' : 'general', name, intro: description, introformat: 1,
      })))),
};
