import { THEME_IMAGE_PATH } from '@/protocol';
import type {
  CoreGradesCourseGradeRecord, CoreGradesItemRecord, CoreGradesReportCell, CoreGradesReportRow, CoreGradesReportTable,
} from '@/core/features/grades/types';
import { enterCourse, isEnrolled, teaches } from '../course-access';
import type { SiteCourse } from '../data/courses';
import { gradeItems, type SiteGradeItem } from '../data/grades';
import { fullName, type SiteUser } from '../data/users';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { int, optional } from '../parameters';
import { SiteRefusal } from '../refusal';
import type { DemoSite } from '../site';

const userReport = { courseid: int, userid: int };

export const grades: SiteFunctions = {
  gradereport_user_get_grade_items: siteFunction({ ...userReport, groupid: optional(int, 0) }, ({ courseid, userid }, context) => {
    const { user, items } = openReport(courseid, userid, context);
    return {
      usergrades: [{ courseid, userid, userfullname: fullName(user), gradeitems: items.map((item) => describeItem(item, user, context.site)) }],
      warnings: [],
    };
  }),

  gradereport_user_get_grades_table: siteFunction(userReport, ({ courseid, userid }, context) => {
    const { course, user, items } = openReport(courseid, userid, context);
    const table: CoreGradesReportTable = {
      courseid, userid, userfullname: fullName(user), maxdepth: 2, tabledata: drawTable(course, items, user, context.site),
    };
    return { tables: [table], warnings: [] };
  }),

  gradereport_overview_get_course_grades: siteFunction({}, (_, { site, user }) => ({
    grades: site.courses.filter((course) => isEnrolled(user, course)).map(({ id }): CoreGradesCourseGradeRecord => {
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

  gradereport_overview_view_grade_report: siteFunction({ courseid: int, userid: optional(int) }, () => ({ status: true, warnings: [] })),
};

const itemsOf = (site: DemoSite, courseId: number): SiteGradeItem[] => site.state(gradeItems).filter(({ courseid }) => courseid === courseId);

/** @throws SiteRefusal When these grades are none of the caller's business. */
function openReport(courseId: number, userId: number, context: CallContext): { course: SiteCourse; user: SiteUser; items: SiteGradeItem[] } {
  const course = enterCourse(courseId, context);
  if (userId !== context.user.id && !teaches(context.user, course)) {
    throw new SiteRefusal('nopermissiontoviewgrades', 'You cannot view grades.');
  }
  return { course, user: context.site.user(userId), items: itemsOf(context.site, courseId) };
}

function describeItem(item: SiteGradeItem, user: SiteUser, site: DemoSite): CoreGradesItemRecord {
  const module = item.cmid === undefined ? undefined : site.module(item.cmid).module, points = item.points[user.username];
  return {
    id: item.id,
    itemname: module?.name ?? item.name,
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
    gradeformatted: (item.scale && points ? item.scale.split(',')[points - 1]?.trim() : points?.toFixed(2)) ?? '-',
    percentageformatted: formatPercentage(points, item.max),
    rangeformatted: `0&ndash;${item.max}`,
    feedback: points === undefined ? '' : item.feedback ?? '',
    feedbackformat: 1,
  };
}

/** The report as a page: the course around its items, and the total below. */
function drawTable(course: SiteCourse, items: SiteGradeItem[], user: SiteUser, site: DemoSite): CoreGradesReportRow[] {
  const icon = (name: string): string => `<img class="icon itemicon" alt="" src="${site.url}${THEME_IMAGE_PATH}/boost/${name}">`;
  const nameCell = (id: string, classes: string, content: string, colspan: number): CoreGradesReportCell =>
    ({ id, class: `${classes} column-itemname`, colspan, content });

  const rows = items.map((item): CoreGradesReportRow => {
    const module = item.cmid === undefined ? undefined : site.module(item.cmid).module, points = item.points[user.username];
    const name = module
      ? `<span class="small">${module.modname}</span>${icon(`mod_${module.modname}/1/monologo`)}`
        + `<a class="gradeitemheader" href="${site.url}/mod/${module.modname}/view.php?id=${module.id}">${module.name}</a>`
      : `<span class="small">Manual item</span>${icon('core/1/i/manual_item')}<span class="gradeitemheader">${item.name}</span>`;
    const result = item.pass === undefined || points === undefined ? '' : points < item.pass ? 'gradefail' : 'gradepass';
    const mark = result && `<i class="icon fa fa-${result === 'gradepass' ? 'check' : 'times'} fa-fw" title=""></i>`;
    return {
      itemname: nameCell(`row_${item.id}_${user.id}`, 'level2 leveleven item b1b', name, 1),
      grade: { class: `level2 ${result} column-grade`, content: mark + (points?.toFixed(2) ?? '-') },
      range: { class: 'level2 column-range', content: `0&ndash;${item.max}` },
      percentage: { class: 'level2 column-percentage', content: formatPercentage(points, item.max) },
      feedback: { class: 'level2 column-feedback', content: (points !== undefined && item.feedback) || '&nbsp;' },
    };
  });
  return [
    {
      itemname: nameCell(
        `cat_${course.id}_${user.id}`, 'level1 levelodd category b1b b1t',
        `<i class="icon fa fa-folder fa-fw" title="Category"></i><span class="gradeitemheader">${course.fullname}</span>`, 2,
      ),
    },
    { leader: { class: 'level1 levelodd b1t b2b b1l', rowspan: rows.length + 2 } },
    ...rows,
    {
      itemname: nameCell(
        `row_${course.id}0_${user.id}`, 'level2 leveleven baggb', `${icon('core/1/i/agg_mean')}<span class="gradeitemheader">Course total</span>`, 1,
      ),
      grade: { class: 'level2 column-grade', content: formatTotal(items, user) },
      range: { class: 'level2 column-range', content: '0&ndash;100' },
      percentage: { class: 'level2 column-percentage', content: formatTotal(items, user, ' %') },
      feedback: { class: 'level2 column-feedback', content: '&nbsp;' },
    },
  ];
}

const formatPercentage = (points: number | undefined, max: number): string => points === undefined ? '-' : `${(points / max * 100).toFixed(2)} %`;

/** The mean of what was graded, out of 100. */
function formatTotal(items: SiteGradeItem[], { username }: SiteUser, unit = ''): string {
  const shares = items.flatMap(({ points, max }) => points[username] === undefined ? [] : [points[username] / max * 100]);
  return shares.length ? (shares.reduce((sum, share) => sum + share, 0) / shares.length).toFixed(2) + unit : '-';
}
