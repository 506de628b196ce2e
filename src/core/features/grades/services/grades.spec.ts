/*
 * Checks how grades are read and cached, turned into tables and menus, and opened, with a demo
 * site that records the requests it gets. A login before each test fills demoSite and site, which
 * the tests share; a test that logs in as somebody else must assign site again, or its expected
 * site ids come from the earlier login. Reports mostly take the way the app takes, from a
 * CoreGrades answer through CoreGradesHelper to display rows, while single rows are built by hand
 * for the odd cases. The navigation tests put spies in place of the navigator and the course
 * helper, so they check where a call leads without opening a page.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreCourseProvider } from '@/core/features/course/services/course';
import { CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import { CoreCoursesProvider } from '@/core/features/courses/services/courses';
import { CoreNavigatorService } from '@/core/services/navigator';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import type { CoreGradesReportRow } from '../types';
import { CoreGrades } from './grades';
import { CoreGradesHelper } from './grades-helper';

const BRIDGES = 2;
const MEI = 5;
/**
 * The id of the activity, which is not the id of its grade item below: goToGrades gets 213 and has
 * to find 21.
 */
const QUIZ = 213;
const QUIZ_GRADE = 21;
const SHEET = 'https://a.example/mod/quiz/view.php?id=12';
let demoSite: DemoSite, site: CoreSite;

// Runs before the beforeEach of an inner describe, so spies set there already find a logged-in
// site.
beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite());
});

describe('the grades of a site', () => {
  test('are kept by course, user and group', async () => {
    const countReads = async (): Promise<number> => {
      // Empties the same array in place, so that each count covers only the three calls that
      // follow.
      demoSite.received.length = 0;
      await Promise.all([
        CoreGrades.getGradeItems(BRIDGES),
        CoreGrades.getCourseGradesTable(BRIDGES),
        CoreGrades.canViewAllGrades(BRIDGES),
      ]);
      // Leaves out requests that have nothing to do with grade reports, such as any that the login
      // makes.
      return demoSite.received.filter(({ name }) => name.startsWith('gradereport')).length;
    };
    // The first round asks the site three times and the second is answered from the cache.
    expect([await countReads(), await countReads()]).toEqual([3, 0]);
    // Drops only the grade items, so the table and the permission still come from the cache and
    // one request remains.
    await CoreGradesHelper.invalidateGradeModuleItems(BRIDGES);
    expect(await countReads()).toBe(1);
    // The prefix for course 20 is "qzGrades:items:20:", which no key of course 2 starts with, so
    // nothing is read again.
    await CoreGrades.invalidateAllCourseGradesData(20);
    expect(await countReads()).toBe(0);
    // All three keys start with "qzGrades:items:2:", the one for the permission too, so one call
    // drops them together.
    await CoreGrades.invalidateAllCourseGradesData(BRIDGES);
    expect(await countReads()).toBe(3);
  });

  test('are there when the site and the course show them', async () => {
    const getUserCourse = vi.spyOn(TestBed.inject(CoreCoursesProvider), 'getUserCourse');
    const isEnabled = (showgrades?: number): Promise<boolean> => {
      // Holds for one call only, which works because the calls below are awaited one after the
      // other.
      getUserCourse.mockResolvedValueOnce({ id: BRIDGES, showgrades } as never);
      return CoreGrades.isPluginEnabledForCourse(BRIDGES);
    };
    // A course that doesn't say whether it shows grades counts as showing them; only a false or
    // zero value hides them. Course id 0 gives false before any course is looked up.
    expect([
      await isEnabled(),
      await isEnabled(1),
      await isEnabled(0),
      await CoreGrades.isPluginEnabledForCourse(0),
    ]).toEqual([true, true, false, false]);
    expect(await CoreGrades.isCourseGradesEnabled()).toBe(true);
    // Without mygradesurl there is no address to search for the overview report, which counts as
    // disabled.
    site.setConfig({});
    expect(await CoreGrades.isCourseGradesEnabled()).toBe(false);
  });

  // Course 99 is added by hand as one without a known name; it has to be left out instead of being
  // shown nameless.
  test('of whole courses come with their names', async () => {
    const grades = await CoreGradesHelper.getGradesCourseData([
      ...(await CoreGrades.getCoursesGrades()),
      { courseid: 99, grade: '-' },
    ]);
    expect(grades[0]).toEqual({ courseid: BRIDGES, grade: '84.33', courseFullName: 'Bridges and how they stand' });
    expect(grades.some(({ courseid }) => courseid === 99)).toBe(false);
  });
});

describe('a report', () => {
  // Builds a row from its first cell. The cell's id "row_7_3" is where the id 7 of the formatted
  // row comes from, and more adds other cells or replaces the first.
  const formatRow = (itemname: string, more: CoreGradesReportRow = {}, classes = '', isLegacy = false) =>
    CoreGradesHelper.formatGradeRowForTable(
      { itemname: { content: itemname, class: classes, id: 'row_7_3' }, ...more },
      isLegacy,
    );

  test('becomes a table', async () => {
    const { columns, rows } = await CoreGradesHelper.formatGradesTable(await CoreGrades.getCourseGradesTable(BRIDGES));
    // Names in capitals are the columns that stay visible on phones: the item and the main column,
    // which is the grade here because the sample row has one.
    expect(columns.map(({ name, hiddenPhone }) => (hiddenPhone ? name : name.toUpperCase()))).toEqual([
      'GRADEITEM',
      'GRADE',
      'range',
      'percentage',
      'feedback',
    ]);
    // The row is followed by a leader row, so formatGradesTableRows adds no-border-bottom to its
    // classes and hands its colspan of 6 on to the leader.
    expect(rows[0]).toMatchObject({
      itemtype: 'category',
      gradeitem: 'Category\nBridges and how they stand',
      colspan: 6,
      rowclass: 'odd core-bold no-border-bottom',
    });
    expect(rows[1]).toMatchObject({ itemtype: 'leader', colspan: 6, rowspan: 6 });
    expect(rows[2]).toMatchObject({
      id: QUIZ_GRADE,
      itemtype: 'mod',
      itemmodule: 'quiz',
      iconAlt: 'Quiz',
      grade: '8.50',
      gradeClass: 'text-success',
      gradeIcon: 'fas-check',
      gradeIconAlt: 'Pass',
      expandable: true,
      detailsid: 'grade-item-21-details',
      feedback: '',
    });
    expect(rows[3].feedback).toBe('<p>Look at the keystone again.<br>The rest stands.</p>');
    expect(rows.at(-1)).toMatchObject({ itemtype: 'agg_mean', gradeitem: 'Aggregation\nCourse total', grade: '84.33' });
  });

  // In the old layout the leader cell's rowspan of 3 moves to the category row itself. The class
  // level3 becomes odd, hidden is kept, and the icon's HTML goes from the name. An undefined
  // colspan and a missing one are the same to toEqual.
  test('of an older site has no rows for the lines between categories', async () => {
    const row = await formatRow(
      '<i class="icon fa fa-folder"></i>Beams',
      { leader: { class: 'level1', rowspan: 3 } },
      'level3 hidden',
      true,
    );
    expect(row).toEqual({
      itemtype: 'category',
      icon: 'fas-folder',
      iconAlt: 'Category',
      id: 7,
      rowspan: 3,
      colspan: undefined,
      rowclass: 'odd hidden',
      gradeitem: 'Beams',
    });
  });

  // The type is read from the image or icon in the cell. An encoded slash in an image address must
  // not hide the match, an unknown icon keeps its own class without helpers such as fa-fw, and a
  // cell with neither gets no type.
  test.each([
    ['<img src="/theme%2Foutcomes">', 'outcome', 'fas-list-check'],
    ['<img src="/i/manual_item">', 'manual', 'far-square'],
    ['<i class="icon fa fa-calculator"></i>', 'calc', 'fas-calculator'],
    ['<img src="x.png">', 'unknown', undefined],
    ['<i class="icon fa fa-star fa-fw"></i>', 'unknown', 'fa-star'],
    ['Anything', undefined, undefined],
  ])('knows what %s is', async (html, itemtype, icon) => {
    expect(await formatRow(html)).toMatchObject(
      itemtype ? { itemtype, icon } : { gradeitem: 'Anything', expandable: true },
    );
  });

  // The grade keeps its tags for display, while the label loses tags and line breaks: "Beams
  // (8.50)".
  test('keeps the HTML of a grade out of what is read aloud', async () => {
    const grade = '<div>\n<b>8.50</b>\n</div>';
    expect(await formatRow('Beams', { grade: { content: grade } })).toMatchObject({ grade, ariaLabel: 'Beams (8.50)' });
  });

  // An activity without grades gives an empty list, an unknown grade item gives null, and a cell
  // without a link gives false.
  test('finds the rows of an activity, and single grades', async () => {
    const find = async (moduleId: number) =>
      (await CoreGradesHelper.getModuleGrades(BRIDGES, moduleId)).map(({ grade }) => grade);
    expect([await find(QUIZ), await find(1)]).toEqual([['8.50'], []]);
    expect(await CoreGradesHelper.getGradeItem(BRIDGES, QUIZ_GRADE)).toMatchObject({
      itemname: 'quiz\nTen questions on beams',
      itemmodule: 'quiz',
    });
    expect(await CoreGradesHelper.getGradeItem(BRIDGES, 1)).toBeNull();
    expect(await CoreGradesHelper.getGradeModuleItems(BRIDGES, QUIZ)).toMatchObject([
      { id: QUIZ_GRADE, grade: '8.50', percentage: '85.00 %' },
    ]);
    expect([
      CoreGradesHelper.getModuleLink(`<a href="${SHEET}">Quiz</a>`),
      CoreGradesHelper.getModuleLink('Manual'),
    ]).toEqual([SHEET, false]);
  });
});

// A type of 10 means the grades 10 down to 0, so 11 entries, or 12 with the extra label in front.
// A negative type takes its entries from the scale: "Poor, Good" and "None" make 3. Type 0 gives
// an empty menu, even with a label.
test.each([
  [10, 'No grade', -1, undefined, 12, { label: 'No grade', value: -1 }],
  [10, '', '', undefined, 11, { label: '10 / 10', value: 10 }],
  [-2, 'None', 0, 'Poor, Good', 3, { label: 'None', value: 0 }],
  [0, 'None', 0, undefined, 0, undefined],
])('the grades of type %s, with "%s"', async (type, label, value, scale, length, first) => {
  const menu = await CoreGradesHelper.makeGradesMenu(type, undefined, label, value, scale);
  expect([menu.length, menu[0]]).toEqual([length, first]);
});

test('finds a grade by its name or value', () => {
  const menu = [
    { label: 'None', value: -1 },
    { label: 'Zero', value: 0 },
    { label: 'Good', value: 2 },
  ];
  // Text and numbers find the same entry, but values of zero or less get an empty label although
  // the menu has entries for them.
  const labels = ['2', 2, 0, '-1', 3].map((value) => CoreGradesHelper.getGradeLabelFromValue(menu, value));
  expect(labels).toEqual(['Good', 'Good', '', '', '']);
  // A result of 0 is ambiguous: "None" has the value -1 and "Bad" isn't in the menu, yet both give
  // 0.
  expect(['Good', 'None', 'Bad'].map((label) => CoreGradesHelper.getGradeValueFromLabel(menu, label))).toEqual([
    2, 0, 0,
  ]);
});

describe('the way to the grades', () => {
  let navigate: ReturnType<typeof vi.spyOn>, openCourse: ReturnType<typeof vi.spyOn>;

  beforeEach(() => {
    navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
    openCourse = vi.spyOn(TestBed.inject(CoreCourseHelperProvider), 'getAndOpenCourse').mockResolvedValue(undefined);
  });

  // Without a user id the path is that of one's own grades, and the activity 213 arrives as grade
  // item 21.
  test('of an activity leads to its item', async () => {
    await CoreGradesHelper.goToGrades(BRIDGES, undefined, QUIZ);
    expect(navigate).toHaveBeenCalledExactlyOnceWith('/grades/2', {
      siteId: site.getId(),
      params: { gradeId: QUIZ_GRADE },
    });
  });

  test('of somebody else leads there', async () => {
    // The new login replaces site, whose id the expected calls below are built from.
    site = await logIn(demoSite, 'teacher');
    await CoreGradesHelper.goToGrades(BRIDGES, MEI, QUIZ);
    await CoreGradesHelper.goToGrades(BRIDGES, MEI);
    expect(navigate.mock.calls).toEqual([
      ['course/2/participants/5/grades', { siteId: site.getId(), params: { gradeId: QUIZ_GRADE } }],
      ['course/2/participants/5/grades', { siteId: site.getId() }],
    ]);
  });

  test.each([
    ['student', 'CoreGrades'],
    ['teacher', 'CoreGradesParticipants'],
  ])('leads a %s to the tab of the course', async (username, selectedTab) => {
    site = await logIn(demoSite, username);
    // Activity 1 has no grade item to open, so the course is opened at its grades tab instead.
    await CoreGradesHelper.goToGrades(BRIDGES, undefined, 1);
    expect(openCourse).toHaveBeenCalledWith(BRIDGES, { selectedTab }, site.getId());

    const course = TestBed.inject(CoreCourseProvider);
    const selectCourseTab = vi.spyOn(course, 'selectCourseTab').mockReturnValue();
    // With the course already on screen, its tab is selected and the course isn't opened again.
    vi.spyOn(course, 'currentViewIsCourse').mockReturnValue(true);
    await CoreGradesHelper.goToGrades(BRIDGES);
    expect(selectCourseTab).toHaveBeenCalledWith(selectedTab);

    // When the tab can't be selected, the grades page is the last resort. It is the only
    // navigation of this test, since the two calls before it ended in the course.
    selectCourseTab.mockImplementation(() => {
      throw new Error('No');
    });
    await CoreGradesHelper.goToGrades(BRIDGES);
    expect(navigate).toHaveBeenCalledExactlyOnceWith('/grades/2', { siteId: site.getId() });
  });
});
