/*
 * Checks how CoreCoursesHelper completes, sorts and judges courses. Some tests let it read the
 * lists of a demo site with a logged-in user, others hand it courses made by course(), so that
 * only the properties under test differ. demoSite.received collects the requests, and several
 * tests count them to prove that the helper does not ask for what it knows already.
 */
import { firstValueFrom, toArray } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { useLoggedInSite } from '@/testing/demo-site';
import type { CoreCoursesEnrolledCourse } from '../types';
import { CoreCoursesHelper } from './courses-helper';

let demoSite: DemoSite, site: CoreSite;
beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite());
});

const course = (id: number, more: Partial<CoreCoursesEnrolledCourse> = {}): CoreCoursesEnrolledCourse => ({
  id,
  fullname: `Course ${id}`,
  shortname: `C${id}`,
  ...more,
});
const received = (name: string): number => demoSite.received.filter((call) => call.name === name).length;
const DAY = 86400;
/**
 * In seconds, like the dates of courses. The helper turns those into milliseconds before it
 * compares them.
 */
const now = (): number => Math.floor(Date.now() / 1000);

test("prepares the user's courses for a list", async () => {
  const courses = await CoreCoursesHelper.getUserCoursesWithOptions('fullname', 2, undefined, true);
  expect(courses).toMatchObject([
    {
      id: 2,
      categoryname: 'Engineering',
      completed: false,
      navOptions: { grades: true },
      admOptions: { update: false },
    },
    { id: 3, categoryname: 'Earth &amp; sky', overviewfiles: [{ filename: 'picture.svg' }] },
  ]);
  // the site has sent this with the list of courses
  expect(received('core_completion_get_course_completion_status')).toBe(0);

  // With no students left, the user has no courses. The helper then has to answer with one empty
  // list and end, without asking for options or categories, so the list itself is the only
  // request. ONLY_NETWORK keeps a stored list from being used.
  demoSite.courses.forEach(({ students }) => students.splice(0));
  demoSite.received.length = 0;
  const options = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
  expect(await firstValueFrom(CoreCoursesHelper.getUserCoursesWithOptionsObservable(options).pipe(toArray()))).toEqual([
    [],
  ]);
  expect(demoSite.received.length).toBe(1);
});

// Names are compared without regard to case, so "arches" comes before "Beams". By last access, 1
// and 3 tie at 5 and keep their order, and 2, which has no date, counts as 0 and comes last. The
// filter leaves 1, 3 and 4, of which a slice of 2 keeps the first two. A negative slice means no
// limit, just like 0.
test.each([
  [{}, [1, 3, 2, 4]],
  [{ sort: 'shortname' }, [2, 1, 3, 4]],
  [{ sort: 'lastaccess' }, [4, 1, 3, 2]],
  [{ sort: 'other' }, [1, 2, 3, 4]],
  [{ sort: 'other', filter: 'isfavourite', slice: 2 }, [1, 3]],
  [{ sort: 'other', slice: -1 }, [1, 2, 3, 4]],
])('sorts and filters with %j', (options, ids) => {
  // Made anew for each row, since without a filter the helper sorts the very array it is given.
  const courses = [
    course(1, { fullname: 'arches', shortname: 'b', lastaccess: 5, isfavourite: true }),
    course(2, { fullname: 'Clocks', shortname: 'A' }),
    course(3, { fullname: 'Beams', shortname: 'c', lastaccess: 5, isfavourite: true }),
    course(4, { fullname: 'dams', shortname: 'D', lastaccess: 9, isfavourite: true }),
  ];
  expect(CoreCoursesHelper.filterAndSortCoursesWithOptions(courses, options).map(({ id }) => id)).toEqual(ids);
});

test('finds out whether a course is completed only when nobody has said so', async () => {
  const ask = async (more: Partial<CoreCoursesEnrolledCourse>, id = 2): Promise<unknown> =>
    (await firstValueFrom(CoreCoursesHelper.loadCourseCompletedStatus(course(id, more)))).completed;
  // The elements are evaluated in order, so the count is taken after both answers. The same goes
  // for the second list, where a missing enablecompletion is reason enough to ask.
  expect([
    await ask({ completed: true }),
    await ask({ enablecompletion: false }),
    received('core_completion_get_course_completion_status'),
  ]).toEqual([true, undefined, 0]);
  expect([
    await ask({}),
    await ask({ enablecompletion: true }, 1002),
    received('core_completion_get_course_completion_status'),
  ]).toEqual([false, false, 2]);
});

test('gives a course its image, else a colour', async () => {
  // Course 23 gets colour number 23 % 10 = 3, and as the settings count from 1, that is
  // coursecolor4. The first read is made to fail. Its empty result is not kept, so the second
  // course reads the settings again. The last two courses have images and need no colours, which
  // makes two reads in all.
  const config = vi.spyOn(site, 'getConfig').mockResolvedValue({ core_admin_coursecolor4: '#123456' } as never);
  config.mockRejectedValueOnce(new Error('No'));
  const look = async (more: Partial<CoreCoursesEnrolledCourse>): Promise<unknown[]> => {
    const found = course(23, more);
    await CoreCoursesHelper.loadCourseColorAndImage(found);
    return [found.courseimage, found.colorNumber, found.color];
  };
  const pattern = 'data:image/svg+xml,…';
  const overviewfiles = [{ fileurl: 'a.png' }];
  expect(await look({})).toEqual([undefined, 3, undefined]); // the colours could not be read
  expect(await look({ courseimage: pattern })).toEqual([undefined, 3, '#123456']);
  expect(await look({ courseimage: pattern, overviewfiles })).toEqual(['a.png', undefined, undefined]);
  expect(await look({ courseimage: 'b.png', overviewfiles })).toEqual(['b.png', undefined, undefined]);
  expect(config).toHaveBeenCalledTimes(2);
});

test('tells past courses from those to come', () => {
  const past = (more: object, ...grace: number[]): boolean => CoreCoursesHelper.isPastCourse(more, ...grace);
  const yesterday = now() - DAY;
  const inThreeDays = now() + 3 * DAY;
  const completed = { completed: true, enddate: inThreeDays };
  // An end of 0 means that there is none. With two days of grace, a course that ended yesterday is
  // current until tomorrow. A completed course is past even though its end is still to come.
  expect([
    past({ enddate: yesterday }),
    past({ enddate: yesterday }, 2),
    past({ enddate: 0 }),
    past(completed),
  ]).toEqual([true, false, false, true]);
  // The pairs are the days of grace after the end and before the start. Three days ahead less five
  // is two days ago, so the second course counts as current already.
  expect(
    [
      [0, 0],
      [0, 5],
    ].map((grace) => CoreCoursesHelper.isFutureCourse({ startdate: inThreeDays }, ...grace)),
  ).toEqual([true, false]);
});

test('offers the courses to choose from', async () => {
  const { courses, categoryId } = await CoreCoursesHelper.getCoursesForPopover(3);
  // The entry for all courses, with the id -1, comes first. The category is looked up among the
  // user's own courses, so 4, which is not one of them, gives undefined.
  expect([courses.map(({ id }) => id), courses[0].fullname, categoryId]).toEqual([[-1, 2, 3, 5], 'All courses', 2]);
  expect((await CoreCoursesHelper.getCoursesForPopover(4)).categoryId).toBeUndefined();
});
