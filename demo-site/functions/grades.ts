/*
 * Answers the calls about grades: one user's report in a course, as records or as a drawn table,
 * and the caller's totals in all enrolled courses. Both report calls go through openReport, which
 * decides whether the caller may see that user's grades and collects the course's grade items.
 * Points are stored inside each item under the username, so the same items serve every user, and
 * the user is passed along to pick the right points. Nothing is changed by these calls.
 */
import type { CoreGradesCourseGradeRecord, CoreGradesItemRecord } from '@/core/features/grades/types';
import { enterCourse, isEnrolled, teaches } from '../course-access';
import type { SiteCourse } from '../data/courses';
import { gradeItems, type SiteGradeItem } from '../data/grades';
import { fullName, type SiteUser } from '../data/users';
import { toHtml } from '../escape';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { formatPercentage, formatTotal, GradesTable } from '../grades/table';
import { int, optional } from '../parameters';
import { SiteRefusal } from '../refusal';
import type { DemoSite } from '../site';

const userReport = { courseid: int, userid: int };

export const grades: SiteFunctions = {
  gradereport_user_get_grade_items: siteFunction(
    { ...userReport, groupid: optional(int, 0) },
    ({ courseid, userid }, context) => {
      const { user, items } = openReport(courseid, userid, context);
      return {
        usergrades: [
          {
            courseid,
            userid,
            userfullname: fullName(user),
            gradeitems: items.map((item) => describeItem(item, user, context.site)),
          },
        ],
        warnings: [],
      };
    },
  ),

  gradereport_user_get_grades_table: siteFunction(userReport, ({ courseid, userid }, context) => {
    const { course, user, items } = openReport(courseid, userid, context);
    return { tables: [new GradesTable(context.site, course, user).draw(items)], warnings: [] };
  }),

  gradereport_overview_get_course_grades: siteFunction({}, (_, { site, user }) => ({
    grades: site.courses
      .filter((course) => isEnrolled(user, course))
      .map(({ id }): CoreGradesCourseGradeRecord => {
        // Totals are computed from the items on each call, and always for the calling user, since
        // the call takes no user id.
        const items = itemsOf(site, id);
        return { courseid: id, grade: formatTotal(items, user) };
      }),
    warnings: [],
  })),

  gradereport_user_get_access_information: siteFunction({ courseid: int }, ({ courseid }, context) => {
    const isTeacher = teaches(context.user, enterCourse(courseid, context));
    return { canviewusergradereport: true, canviewmygrades: true, canviewallgrades: isTeacher, warnings: [] };
  }),

  gradereport_user_view_grade_report: siteFunction(userReport, () => ({ status: true, warnings: [] })),

  gradereport_overview_view_grade_report: siteFunction({ courseid: int, userid: optional(int) }, () => ({
    status: true,
    warnings: [],
  })),
};

const itemsOf = (site: DemoSite, courseId: number): SiteGradeItem[] =>
  site.state(gradeItems).filter(({ courseid }) => courseid === courseId);

/** @throws SiteRefusal If the caller can't see these grades. */
function openReport(
  courseId: number,
  userId: number,
  context: CallContext,
): { course: SiteCourse; user: SiteUser; items: SiteGradeItem[] } {
  // The course is entered before the user ids are compared, so asking for one's own grades doesn't
  // get around the course check. Other users' grades are for teachers of this course.
  const course = enterCourse(courseId, context);
  if (userId !== context.user.id && !teaches(context.user, course)) {
    throw new SiteRefusal('nopermissiontoviewgrades', 'You cannot view grades.');
  }
  return { course, user: context.site.user(userId), items: itemsOf(context.site, courseId) };
}

function describeItem(item: SiteGradeItem, user: SiteUser, site: DemoSite): CoreGradesItemRecord {
  // An item without a cmid belongs to no activity: it is reported as manual, under its own name,
  // with null for the module fields.
  const module = item.cmid === undefined ? undefined : site.module(item.cmid).module;
  // Undefined means not graded yet, while 0 is a real grade. The checks below keep the two apart,
  // and feedback is held back until there are points.
  const points = item.points[user.username];
  // With a scale, points count from 1: 2 points on "Poor, Fair, Good" read index 1 and give
  // "Fair", trimmed. Without one, 7.5 becomes "7.50", and a missing grade becomes "-".
  return {
    id: item.id,
    itemname: toHtml(module?.name ?? item.name),
    itemtype: module ? 'mod' : 'manual',
    itemmodule: module?.modname ?? null,
    iteminstance: module?.instance ?? null,
    cmid: item.cmid ?? null,
    itemnumber: item.itemnumber ?? 0,
    outcomeid: item.outcomeid ?? null,
    scaleid: null,
    gradeislocked: false,
    gradeisoverridden: false,
    gradedategraded: item.graded?.[user.username] ?? null,
    graderaw: points ?? null,
    grademin: 0,
    grademax: item.max,
    gradeformatted:
      (item.scale && points ? toHtml(item.scale.split(',')[points - 1]?.trim()) : points?.toFixed(2)) ?? '-',
    percentageformatted: formatPercentage(points, item.max),
    rangeformatted: `0&ndash;${item.max}`,
    feedback: points === undefined ? '' : (item.feedback ?? ''),
    feedbackformat: 1,
  };
}
