/*
 * Turns the reports, grade items and course grades that `CoreGrades` delivers into rows, menus and
 * labels for the pages. The provider also offers the functions of `grades-helper/table` and
 * `grades-helper/rows` as its own methods, through `joinParts`. A grade item is found by the id of
 * its name cell, an activity by the link in that cell. `formatGradeItem` and `addCourseData`
 * change the records they are given, so callers holding the same objects see the changes.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { joinParts } from '@/core/classes/join-parts';
import { CoreCourseAccessDataType } from '@/core/features/course/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseAccessData } from '@/core/features/course/services/course-options-delegate';
import type { CoreCourseOptions } from '@/core/features/course/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import type {
  CoreGradesCourseGrade,
  CoreGradesCourseGradeRecord,
  CoreGradesDisplayRow,
  CoreGradesFormattedItem,
  CoreGradesItemRecord,
  CoreGradesMenuItem,
  CoreGradesReportRow,
  CoreGradesReportTable,
  CoreGradesSummaryRow,
} from '../types';
import { CoreGrades } from './grades';
import { goToGrades } from './grades-helper/navigation';
import * as rows from './grades-helper/rows';
import * as tables from './grades-helper/table';

/** Prepares the grades of a site for being shown. Some of the work is done in `grades-helper/`. */
@Injectable({ providedIn: 'root' })
export class CoreGradesHelperProvider extends joinParts(() => [tables, rows]) {
  readonly goToGrades = goToGrades;

  /** Adds the formatted values with shorter names, without "formatted" at the end. */
  formatGradeItem(item: CoreGradesItemRecord): CoreGradesFormattedItem {
    // The names are listed before anything is added, so new properties aren't visited. For
    // example, `percentageformatted` is cut at index 10 and its value is stored as `percentage`,
    // replacing a value already there.
    for (const name of Object.keys(item)) {
      const end = name.indexOf('formatted');
      if (end > 0) item[name.slice(0, end)] = item[name];
    }
    return item;
  }

  /** Answers null when the user has no such grade. */
  async getGradeItem(
    courseId: number,
    gradeId: number,
    userId?: number,
    siteId?: string,
    ignoreCache = false,
  ): Promise<CoreGradesSummaryRow | null> {
    const grades = await CoreGrades.getCourseGradesTable(courseId, userId, siteId, ignoreCache);
    if (!grades) throw new CoreError("Couldn't get grade item");
    return this.getGradesTableRow(grades, gradeId);
  }

  /**
   * Only cells whose id starts with `row` count. The number after the first underscore is
   * compared: `row_42_7` matches the grade id 42. A report without `tabledata` gives null.
   */
  async getGradesTableRow(
    { tabledata = [] }: CoreGradesReportTable,
    gradeId: number,
  ): Promise<CoreGradesSummaryRow | null> {
    const row = tabledata.find(
      ({ itemname }) => itemname?.id?.startsWith('row') && rows.readItemId(itemname) === gradeId,
    );
    return row ? rows.formatGradeRow(row) : null;
  }

  /** The grade items of an activity. */
  async getGradeModuleItems(
    courseId: number,
    moduleId: number,
    userId?: number,
    groupId?: number,
    siteId?: string,
    ignoreCache = false,
  ): Promise<CoreGradesFormattedItem[]> {
    const items = await CoreGrades.getGradeItems(courseId, userId, groupId, siteId, ignoreCache);
    // `cmid` is converted before comparing, as it may be text. Filtering comes first, so only the
    // items of this activity are changed.
    return items.filter(({ cmid }) => Number(cmid) === moduleId).map((item) => this.formatGradeItem(item));
  }

  async invalidateGradeModuleItems(
    courseId: number,
    userId?: number,
    groupId?: number,
    siteId?: string,
  ): Promise<void> {
    // The site is looked up first, so that a missing user id means the user of that site and not
    // of the current one.
    const site = await CoreSites.getSite(siteId);
    await CoreGrades.invalidateCourseGradesItemsData(courseId, userId || site.getUserId(), groupId, site.getId());
  }

  /** The rows of a report that belong to an activity. */
  getModuleGradesTableRows(table: CoreGradesReportTable, moduleId: number): Promise<CoreGradesSummaryRow[]> {
    // `Promise.all` keeps the order of the report, even if some icons take longer.
    return Promise.all(filterModuleRows(table, moduleId).map((row) => rows.formatGradeRow(row)));
  }

  /** The user's grades for an activity, as rows of the report. */
  async getModuleGrades(courseId: number, moduleId: number): Promise<CoreGradesDisplayRow[]> {
    return tables.formatGradesTableRows(filterModuleRows(await CoreGrades.getCourseGradesTable(courseId), moduleId));
  }

  /** Adds the names of the courses. Courses whose names can't be found are left out. */
  async getGradesCourseData(grades: CoreGradesCourseGradeRecord[]): Promise<CoreGradesCourseGrade[]> {
    // The cache is enough for a first try and costs no request. If it can't be read, all courses
    // count as missing.
    const own = await CoreCourses.getUserCourses(undefined, undefined, CoreSitesReadingStrategy.ONLY_CACHE).catch(
      () => [],
    );
    // With grades for the courses 2, 5 and 9 and only 2 and 5 cached, one is missing, so all three
    // are requested by `2,5,9`. An empty list causes no request.
    if (this.addCourseData(grades, CoreUtils.arrayToObject(own, 'id'))) {
      const courses = await CoreCourses.getCoursesByField('ids', grades.map(({ courseid }) => courseid).join(','));
      this.addCourseData(grades, CoreUtils.arrayToObject(courses, 'id'));
    }
    // Whether the property exists decides, so a course with an empty name stays in the list.
    return grades.filter((grade): grade is CoreGradesCourseGrade => 'courseFullName' in grade);
  }

  /** @returns Whether a course is missing. */
  addCourseData(
    grades: CoreGradesCourseGradeRecord[],
    courses: Record<string | number, { fullname: string }>,
  ): boolean {
    const known = grades.filter(({ courseid }) => courseid in courses);
    for (const grade of known) Object.assign(grade, { courseFullName: courses[grade.courseid].fullname });
    return known.length < grades.length;
  }

  /**
   * The grades that a teacher can choose.
   *
   * @param gradingType The highest grade, or a negative number for a scale.
   * @param moduleId Id of the activity with the scale. Only needed when `scale` isn't given.
   */
  async makeGradesMenu(
    gradingType?: number,
    moduleId?: number,
    defaultLabel = '',
    defaultValue: string | number = '',
    scale?: string,
  ): Promise<CoreGradesMenuItem[]> {
    if (!gradingType) return [];
    if (gradingType < 0) {
      // `??` keeps an empty `scale` that was passed on purpose: the menu is then empty, and the
      // activity isn't asked.
      const labels = scale ?? (moduleId ? (await CoreCourse.getModuleBasicGradeInfo(moduleId))?.scale : undefined);
      return labels ? CoreUtils.makeMenuFromList(labels, defaultLabel, undefined, defaultValue as number) : [];
    }

    // Counts down to 0, so a highest grade of 3 gives four entries, from `3 / 3` to `0 / 3`.
    const points = Array.from({ length: gradingType + 1 }, (_, index) => gradingType - index);
    const menu = points.map((value): CoreGradesMenuItem => ({ label: `${value} / ${gradingType}`, value }));
    // The default entry comes first, and only if it has a label; `defaultValue` alone adds
    // nothing.
    return defaultLabel ? [{ label: defaultLabel, value: defaultValue }, ...menu] : menu;
  }

  /**
   * Compares as numbers, so `'3'` finds the entry with the value 3. Zero, negative and missing
   * values give an empty label.
   */
  getGradeLabelFromValue(grades?: CoreGradesMenuItem[], selectedGrade?: string | number): string {
    const value = Number(selectedGrade);
    return value > 0 ? (grades?.find((grade) => Number(grade.value) === value)?.label ?? '') : '';
  }

  /**
   * An unknown label, a value that is no number and a negative value all give 0, the same as a
   * real grade of 0.
   */
  getGradeValueFromLabel(grades?: CoreGradesMenuItem[], selectedGrade?: string): number {
    const value = selectedGrade && grades?.find(({ label }) => label === selectedGrade)?.value;
    return Math.max(Number(value) || 0, 0);
  }

  /**
   * The presence of the property tells the types apart; its value may be null.
   */
  isGradeItem(item: CoreGradesItemRecord | CoreGradesDisplayRow): item is CoreGradesItemRecord {
    return 'outcomeid' in item;
  }

  /** Whether a course has a page with grades. */
  async showGradebook(
    courseId: number,
    accessData?: CoreCourseAccessData,
    navOptions?: CoreCourseOptions,
  ): Promise<boolean> {
    // Guests are refused before anything is asked. After that, an option given by the caller
    // decides, even if it is false, and only without one is the site's setting looked up.
    if (accessData?.type === CoreCourseAccessDataType.ACCESS_GUEST) return false;
    return navOptions?.['grades'] ?? CoreGrades.isPluginEnabledForCourse(courseId);
  }
}

export const CoreGradesHelper = makeSingletonProxy(CoreGradesHelperProvider);

function filterModuleRows({ tabledata = [] }: CoreGradesReportTable, moduleId: number): CoreGradesReportRow[] {
  return tabledata.filter((row) => {
    const link = rows.findModuleLink(row);
    // Rows without a link are left out, and so are links without an `id`, as `NaN` equals no
    // number.
    return !!link && parseInt(CoreUrlUtils.extractUrlParams(link)['id'], 10) === moduleId;
  });
}
