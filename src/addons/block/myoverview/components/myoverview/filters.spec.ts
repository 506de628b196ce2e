/*
 * Tests the plain functions behind the overview, without a component: which filters are offered
 * and chosen, which courses each lets through, the search by text, and the comparison of two
 * lists. The courses are dated relative to the moment the tests start.
 */
import { expect, test } from 'vitest';
import type { CoreCoursesEnrolledCourse } from '@/core/features/courses/types';
import { coursesHaveMeaningfulChanges } from './changes';
import { chooseFilter, filterCourses, getShownFilters, searchCourses } from './filters';

/**
 * Course dates count in seconds, so the milliseconds of Date.now() are divided by 1000.
 */
const DAY = 86400;
const now = Date.now() / 1000;
const course = (
  id: number,
  fullname: string,
  more: Partial<CoreCoursesEnrolledCourse> = {},
): CoreCoursesEnrolledCourse => ({ id, fullname, shortname: fullname, hidden: false, isfavourite: false, ...more });
const courses = [
  course(1, 'Going on'),
  course(2, 'Over since yesterday', { enddate: now - DAY }),
  course(3, 'Long over', { enddate: now - 9 * DAY }),
  course(4, 'Tomorrow', { startdate: now + DAY }),
  course(5, 'Next week', { startdate: now + 9 * DAY, isfavourite: true }),
  course(6, 'Put away', { hidden: true, isfavourite: true }),
];

test.each([
  ['allincludinghidden', [1, 2, 3, 4, 5, 6]],
  ['all', [1, 2, 3, 4, 5]],
  ['inprogress', [1, 2, 4]],
  ['past', [3]],
  ['future', [5]],
  ['favourite', [5]],
  ['hidden', [6]],
] as const)('"%s" shows %j', (filter, ids) => {
  // With two days of grace, course 2, over for one day, and course 4, a day ahead, count as going
  // on. Courses 3 and 5 are nine days away and don't.
  expect(filterCourses(courses, filter, { before: 2, after: 2 }).map(({ id }) => id)).toEqual(ids);
});

test.each([
  [
    'nothing is set',
    courses[0],
    undefined,
    'inprogress',
    ['all', 'allincludinghidden', 'favourite', 'future', 'hidden', 'inprogress', 'past'],
  ],
  [
    'old sites tell less of a course',
    { ...courses[0], hidden: undefined, isfavourite: undefined },
    undefined,
    'inprogress',
    ['all', 'allincludinghidden', 'future', 'inprogress', 'past'],
  ],
  ['the chosen one is off', courses[0], ['past', 'starred', 'customfield'], 'past', ['custom', 'favourite', 'past']],
  [
    'all with the hidden ones are on',
    courses[0],
    ['allincludinghidden'],
    'allincludinghidden',
    ['allincludinghidden', 'hidden'],
  ],
  ['all are off', courses[0], [], 'all', []],
] as const)('what one can choose when %s', (_, first, settings, chosen, names) => {
  // Only cases with settings have custom values. With "past", "starred" and "customfield" on, the
  // wanted "inprogress" isn't offered, and "past" is the first fallback that is.
  const shown = getShownFilters(
    first,
    !!settings,
    settings && ((name) => (settings as readonly string[]).includes(name.replace('displaygrouping', ''))),
  );
  expect(
    Object.entries(shown)
      .flatMap(([name, isShown]) => (isShown ? [name] : []))
      .sort(),
  ).toEqual(names);
  expect(chooseFilter('inprogress', shown)).toBe(chosen);
});

test('looks for a text in the names that are shown, and for differences that are seen', () => {
  expect(searchCourses(courses, ' OVER ').map(({ id }) => id)).toEqual([2, 3]);
  // Accents, case and HTML entities must not matter.
  expect(searchCourses([{ ...courses[0], fullname: 'Toán &amp; học' }], 'toan & hoc')).toHaveLength(1);
  expect(
    searchCourses(
      courses.map((one) => ({ ...one, displayname: `${one.id} ${one.fullname}` })),
      '3 l',
    ),
  ).toHaveLength(1);

  const [first, ...others] = courses;
  // Neither the order nor the last access is seen, so only the changed progress below counts as a
  // difference.
  expect(coursesHaveMeaningfulChanges(courses, [...others, { ...first, lastaccess: 5 }])).toBe(false);
  expect(coursesHaveMeaningfulChanges(courses, [...others, { ...first, progress: 5 }])).toBe(true);
});
