/*
 * Answers which groups exist for an activity or a user, reading the site's group list without
 * changing it. Access to an activity's groups depends on role and group mode, while a user's own
 * groups depend on membership alone.
 */
import { groups as allGroups, type SiteGroup } from '../data/groups';
import { toHtml } from '../escape';
import { type SiteFunctions, siteFunction } from '../function';
import { int } from '../parameters';
import type { DemoSite } from '../site';

const describe = ({ id, name, description, courseid }: SiteGroup) => ({
  id,
  name: toHtml(name),
  description,
  descriptionformat: 1,
  idnumber: '',
  courseid,
});

/** Teachers can see all groups of a course, and students only their own. */
function visibleGroups(site: DemoSite, courseId: number, userId: number): { all: boolean; groups: SiteGroup[] } {
  const { username, isAdmin } = site.user(userId);
  // Admins see all groups in any course, teachers only in the courses that list them.
  const all = !!isAdmin || !!site.courses.find(({ id }) => id === courseId)?.teachers.includes(username);
  const inCourse = site.state(allGroups).filter(({ courseid }) => courseid === courseId);
  return { all, groups: inCourse.filter(({ members }) => all || members.includes(username)) };
}

export const groups: SiteFunctions = {
  core_group_get_activity_groupmode: siteFunction({ cmid: int }, ({ cmid }, { site }) => ({
    groupmode: site.module(cmid).module.groupmode ?? 0,
    warnings: [],
  })),

  core_group_get_activity_allowed_groups: siteFunction(
    { cmid: int, userid: int },
    ({ cmid, userid }, { site, user }) => {
      const { course, module } = site.module(cmid);
      const { all, groups } = visibleGroups(site, course.id, userid || user.id);
      // Mode 2 offers every group of the course, even to a student, but canaccessallgroups still
      // follows the role. Mode 0 gives an empty list. A student in one of two groups thus gets
      // two, or one in other modes.
      const offered =
        module.groupmode === 2 ? site.state(allGroups).filter(({ courseid }) => courseid === course.id) : groups;
      return { groups: module.groupmode ? offered.map(describe) : [], canaccessallgroups: all, warnings: [] };
    },
  ),

  core_group_get_course_user_groups: siteFunction(
    { courseid: int, userid: int },
    ({ courseid, userid }, { site, user }) => {
      const { username } = site.user(userid || user.id);
      // A courseid of 0 means all courses, as a userid of 0 means the caller.
      const own = site
        .state(allGroups)
        .filter((group) => group.members.includes(username) && (!courseid || group.courseid === courseid));
      return { groups: own.map(describe), warnings: [] };
    },
  ),
};
