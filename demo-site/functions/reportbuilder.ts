/*
 * Offers a fixed set of custom reports whose rows are computed from the site's data at each
 * request. Both the list and the access check go through reportsFor, so a report that a user can't
 * see in the list can't be opened by its id either. Pages count from 0 and are cut from the full
 * result.
 */
import { isEnrolled } from '../course-access';
import { CLASS, fullName } from '../data/users';
import { toHtml } from '../escape';
import { type CallContext, type SiteFunctions, siteFunction } from '../function';
import { int } from '../parameters';
import { SiteRefusal } from '../refusal';

/**
 * A report and the way to fill it. The cells of each row must be in the order of headers.
 */
interface SiteReport {
  id: number;
  name: string;
  sourcename: string;
  source: string;
  /**
   * Settings as JSON text, handed on as they are. Reports without them leave this undefined.
   */
  settingsdata?: string;
  /** Age in days. */
  age: number;
  headers: string[];
  rows(context: CallContext): (number | string | null)[][];
}

const DAY = 86_400;
const NAMES = ['Spring', 'Summer', 'Autumn', 'Winter'];

/**
 * Three written reports and 24 generated ones, with ids 4 to 27, enough to fill several pages. The
 * one at index 5 has id 9, is called "Summer" with the year before last, and is 100 + 5 * 91 = 555
 * days old. The years are worked out once, when the module loads.
 */
const REPORTS: SiteReport[] = [
  {
    id: 1,
    name: 'Who is here?',
    sourcename: 'Users',
    source: 'core_user\\reportbuilder\\datasource\\users',
    age: 3,
    settingsdata: '{"cardview_showfirsttitle":0,"cardview_visiblecolumns":2}',
    headers: ['Full name', 'Email address', 'Username', 'Courses', 'Class of thirty'],
    rows: ({ site }) =>
      site.users.map((person) => [
        `<a href="${site.url}/user/profile.php?id=${person.id}">${fullName(person)}</a>`,
        `${person.username}@demo.example`,
        person.username,
        site.courses.filter((course) => isEnrolled(person, course)).length,
        CLASS.includes(person.username) ? 'Yes' : 'No',
      ]),
  },
  {
    id: 2,
    name: 'Courses & what is in them',
    sourcename: 'Courses',
    source: 'core_course\\reportbuilder\\datasource\\courses',
    age: 1,
    settingsdata: '{"cardview_showfirsttitle":1,"cardview_visiblecolumns":3}',
    headers: ['Course', 'Short name', 'Activities'],
    // Cells hold HTML, so names of courses are escaped before they go into links and columns.
    rows: ({ site }) =>
      site.courses.map(({ id, fullname, shortname, sections }) => [
        `<a href="${site.url}/course/view.php?id=${id}">${toHtml(fullname)}</a>`,
        toHtml(shortname),
        sections.flatMap(({ modules }) => modules).length,
      ]),
  },
  {
    id: 3,
    name: 'Nobody has failed',
    sourcename: 'Grades',
    source: 'core_grades\\reportbuilder\\datasource\\grades',
    age: 40,
    headers: ['Full name', 'Grade'],
    // No rows at all, which gives an empty table with headers and a total of 0.
    rows: () => [],
  },
  ...Array.from({ length: 24 }, (_, index): SiteReport => ({
    id: index + 4,
    name: `${NAMES[index % NAMES.length]} ${new Date().getFullYear() - Math.floor(index / NAMES.length) - 1}`,
    sourcename: 'Course participants',
    source: 'core_course\\reportbuilder\\datasource\\participants',
    age: 100 + index * 91,
    headers: ['Participants'],
    // One row with one number, from 30 for the first generated report down to 7 for the last.
    rows: () => [[30 - index]],
  })),
];

/**
 * Counts back from the current time, so the reports keep their age however long the site runs.
 */
const secondsAgo = (days: number): number => Math.floor(Date.now() / 1000) - days * DAY;
/**
 * The members that the list and an opened report have in common. The name is escaped because it
 * may contain characters such as "&", and each report counts as created 30 days before its last
 * change.
 */
const listed = ({ id, name, sourcename, source, age }: SiteReport) => ({
  id,
  name: toHtml(name),
  sourcename,
  source,
  timecreated: secondsAgo(age + 30),
  timemodified: secondsAgo(age),
});

/** Students only see reports that contain no data of others. */
const reportsFor = ({ site, user }: CallContext): SiteReport[] =>
  user.isAdmin || site.courses.some(({ teachers }) => teachers.includes(user.username))
    ? REPORTS
    : REPORTS.filter(({ id }) => id === 2);

/**
 * Searches just the reports that the user may see, so an unknown id and a forbidden one get the
 * same refusal.
 */
function findReport(id: number, context: CallContext): SiteReport {
  const report = reportsFor(context).find((candidate) => candidate.id === id);
  if (!report) throw new SiteRefusal('errorreportview', "You can't view this report.");
  return report;
}

export const reportbuilder: SiteFunctions = {
  core_reportbuilder_list_reports: siteFunction({ page: int, perpage: int }, ({ page, perpage }, context) => ({
    reports: reportsFor(context)
      .slice(page * perpage, (page + 1) * perpage)
      .map(listed),
    warnings: [],
  })),

  core_reportbuilder_retrieve_report: siteFunction(
    { reportid: int, page: int, perpage: int },
    ({ reportid, page, perpage }, context) => {
      const report = findReport(reportid, context);
      const { headers, settingsdata } = report;
      // All rows are built before the page is cut, because totalrowcount needs the full number.
      // With perpage 10, page 1 holds the rows at index 10 to 19.
      const rows = report.rows(context);
      return {
        details: {
          ...listed(report),
          contextid: 1,
          modifiedby: { fullname: fullName(context.site.user('teacher')) },
          settingsdata,
        },
        data: {
          headers,
          rows: rows.slice(page * perpage, (page + 1) * perpage).map((columns) => ({ columns })),
          totalrowcount: rows.length,
        },
        warnings: [],
      };
    },
  ),

  core_reportbuilder_view_report: siteFunction({ reportid: int }, ({ reportid }, context) => {
    // Called just for its refusal; viewing a report records nothing here.
    findReport(reportid, context);
    return { status: true, warnings: [] };
  }),
};
