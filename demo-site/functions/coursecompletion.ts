/*
 * Answers two calls about the completion of a whole course: one reads a user's status, the other
 * lets callers mark a course as done themselves. Both pass through enterCourse first and turn down
 * a request by throwing a SiteRefusal. Marks are kept in the site's selfCompletions state, one
 * time per key made from user and course.
 */
import { enterCourse, teaches } from '../course-access';
import { courseCompletionOf, hasSelfCompletion, selfCompletionKey, selfCompletions } from '../data/coursecompletion';
import { type SiteFunctions, siteFunction } from '../function';
import { int } from '../parameters';
import { SiteRefusal } from '../refusal';

export const coursecompletion: SiteFunctions = {
  core_completion_get_course_completion_status: siteFunction(
    { courseid: int, userid: int },
    ({ courseid, userid }, context) => {
      const { site, user: caller } = context;
      const course = enterCourse(courseid, context);
      const user = site.user(userid);
      // Users may ask about themselves; asking about somebody else takes a teacher of this course.
      if (user.id !== caller.id && !teaches(caller, course))
        throw new SiteRefusal('nopermissions', 'You may not see how far others have got.');
      if (!course.students.includes(user.username))
        throw new SiteRefusal('notenroled', 'The user is not enrolled in this course.');
      return { completionstatus: courseCompletionOf(site, user, course), warnings: [] };
    },
  ),

  core_completion_mark_course_self_completed: siteFunction({ courseid: int }, ({ courseid }, context) => {
    const { site, user } = context;
    const course = enterCourse(courseid, context);
    const done = site.state(selfCompletions);
    const key = selfCompletionKey(user, course);
    if (!hasSelfCompletion(course))
      throw new SiteRefusal('noselfcompletioncriteria', 'This course does not ask for that.');
    if (done.has(key))
      throw new SiteRefusal('useralreadymarkedcomplete', 'You have marked this course as completed already.');
    // The check above keeps the first mark from being overwritten. Milliseconds become whole
    // seconds, so 5999 is stored as 5.
    done.set(key, Math.floor(site.now() / 1000));
    return { status: true, warnings: [] };
  }),
};
