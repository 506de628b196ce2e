/*
 * Checks CoreCourses by what it asks the demo site and what it makes of the answers. asked() lists
 * the parameters of the requests for one function, so comparing it with a list proves both their
 * content and their number, and with that whether a stored answer was used. Other tests change
 * enrolments, the connection or the settings of the site between two calls, and compare the
 * results or the events that follow.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection, useLoggedInSite } from '@/testing/demo-site';
import { EVENT_DASHBOARD_DOWNLOAD_ENABLED_CHANGED, EVENT_MY_COURSES_CHANGED } from '../constants';
import { CoreCourses } from './courses';

let demoSite: DemoSite, site: CoreSite;
// the user is enrolled in the courses 2, 3 and 5
beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite());
});

const asked = (name: string): unknown[] =>
  demoSite.received.filter((call) => call.name === name).map(({ params }) => params);
const NETWORK = CoreSitesReadingStrategy.ONLY_NETWORK;

test('tells when the user has got into a course, or out of one', async () => {
  const changes = vi.fn();
  const student = (id: number): string[] => demoSite.courses.find((course) => course.id === id)!.students;
  CoreEvents.on(EVENT_MY_COURSES_CHANGED, ({ added, removed }) => changes(added, removed));
  // Goes to the network each time, because the enrolments change between the reads and a stored
  // list would hide that.
  const read = async (): Promise<number[]> =>
    (await CoreCourses.getUserCourses(false, undefined, NETWORK)).map(({ id }) => id);

  expect(await read()).toEqual([2, 3, 5]);
  demoSite.courses.reverse();
  expect(await read()).toEqual([5, 3, 2]);
  // Neither the first list nor a mere change of order counts as a change of courses.
  expect(changes).not.toHaveBeenCalled();
  student(4).push('student');
  await read();
  // Leaving 5 and entering 6 between two reads is reported as one event with both lists.
  student(5).splice(0);
  student(6).push('student');
  await read();
  expect(changes.mock.calls).toEqual([
    [[4], []],
    [[6], [5]],
  ]);
  expect(await CoreCourses.getUserCourse(2, true)).toMatchObject({
    categoryid: 1,
    fullname: 'Bridges and how they stand',
  });
  // The user has just left course 5, so it is missing from his list. An id of 0 is refused with an
  // error of its own.
  await expect(CoreCourses.getUserCourse(5, true)).rejects.toThrow('Course not found on core_enrol_get_users_courses');
  await expect(CoreCourses.getUserCourse(0)).rejects.toThrow('Invalid id parameter on getUserCourse');
});

// A course of the user is requested together with his other courses and course 1, and the answer
// is cut down to what was wanted: 3 asks for "5,3,2,1" and gives [3]. Course 4 is not among them
// and is requested alone. Without a field, both parameters are sent empty.
test.each([
  ['id', 3, { field: 'ids', value: '5,3,2,1' }, [3]],
  ['id', 4, { field: 'id', value: '4' }, [4]],
  ['ids', '2,3', { field: 'ids', value: '3,2,1' }, [2, 3]],
  ['category', 2, { field: 'category', value: '2' }, [3, 1014]],
  [undefined, undefined, { field: '', value: '' }, [1, 2]],
])('reads courses by %s %s', async (field, value, params, ids) => {
  expect((await CoreCourses.getCoursesByField(field, value)).slice(0, 2).map(({ id }) => id)).toEqual(ids);
  expect(asked('core_course_get_courses_by_field')).toEqual([params]);

  // The first read after this goes to the site and the second uses the stored answer. Invalidating
  // an empty value must leave that answer alone, so the last read adds no request, and two remain
  // in all.
  await CoreCourses.invalidateCoursesByField(field, value);
  await CoreCourses.getCoursesByField(field, value);
  await CoreCourses.getCoursesByField(field, value);
  await CoreCourses.invalidateCoursesByField(field ?? 'id', '');
  await CoreCourses.getCoursesByField(field, value);
  expect(asked('core_course_get_courses_by_field').length).toBe(2);
});

test('sorts courses as the site does, those without a place last', async () => {
  const courses = [
    [3, 3],
    [5, undefined],
    [1, 1],
    [9, undefined],
  ].map(([id, sortorder]) => ({ id, sortorder }));
  // Serves only as a guard: the two answers prepared below are used up first, and a third read
  // would throw. The second answer has no courses, which has to end in an error and not in an
  // empty list.
  const read = vi.spyOn(site, 'readObservable').mockImplementation(() => {
    throw new Error('Unexpected');
  });
  const { of } = await import('rxjs');
  read.mockReturnValueOnce(of({ courses })).mockReturnValueOnce(of({}));
  // Of the two without a place, the one with the higher id comes first.
  expect((await CoreCourses.getCoursesByField()).map(({ id }) => id)).toEqual([1, 3, 9, 5]);
  await expect(CoreCourses.getCoursesByField()).rejects.toThrow('WS core_course_get_courses_by_field failed');
});

test('reads what the user can do for all his courses at once', async () => {
  const { navOptions, admOptions } = await CoreCourses.getCoursesAdminAndNavOptions([3]);
  expect([navOptions[3]['participants'], admOptions[3]['update'], Object.keys(navOptions)]).toEqual([
    true,
    false,
    ['1', '2', '3', '5'],
  ]);
  // Uses the answer to the request for course 3, since that one covered all the user's courses.
  await CoreCourses.getCoursesAdminAndNavOptions([2]);
  expect(asked('core_course_get_user_navigation_options')).toEqual([{ courseids: ['5', '3', '2', '1'] }]);

  await CoreCourses.invalidateCoursesAdminAndNavOptions([2]);
  // One of the two requests for course 4 fails, and the cache can't step in. The other options
  // must still arrive, so a failure gives an empty object and does not reject the whole call.
  demoSite.failNext('nopermission', { functionName: 'core_course_get_user_navigation_options' });
  vi.spyOn(site, 'getFromCache').mockRejectedValue(new Error('No'));
  const again = await CoreCourses.getCoursesAdminAndNavOptions([4]);
  expect([again.navOptions, Object.keys(again.admOptions)]).toEqual([{}, ['4']]);
  expect(await CoreCourses.getCoursesAdminAndNavOptions([])).toEqual({ navOptions: {}, admOptions: {} });
});

test('finds courses, categories and what was opened last', async () => {
  // Pages count from 0. With two courses on each, page 1 holds the third of three.
  expect(await CoreCourses.search('portuguese', 1, 2)).toMatchObject({
    total: 3,
    courses: [{ fullname: 'Portuguese for the second time' }],
  });
  expect((await CoreCourses.getCategories(0)).map(({ name }) => name)).toEqual([
    'Engineering',
    'Earth &amp; sky',
    'Languages',
    'People',
  ]);
  expect((await CoreCourses.getCategories(1, true)).map(({ name }) => name)).toEqual([
    'Engineering',
    'Workshops &amp; tools',
  ]);
  // A limit of 0 is not sent as it is, but replaced by 10.
  expect((await CoreCourses.getRecentCourses({ limit: 0 })).map(({ id }) => id)).toEqual([2, 3]);
  expect(asked('core_course_get_recent_courses')).toMatchObject([{ limit: '10' }]);

  expect([await CoreCourses.getCourses([]), (await CoreCourses.getCourse(2)).id]).toEqual([[], 2]);
  // The cast gets a string past the type check, to reach the check at run time.
  await expect(CoreCourses.getCourses('2' as unknown as number[])).rejects.toThrow('ids parameter should be an array');
});

test('a star is there without a connection, too', async () => {
  const starred = async (): Promise<boolean[]> =>
    (await Promise.all([CoreCourses.getUserCourses(), CoreCourses.getRecentCourses()])).map(
      (courses: { id: number; isfavourite?: boolean }[]) => !!courses.find(({ id }) => id === 2)?.isfavourite,
    );
  // Reading both lists here also stores them. After the connection is gone, the star has to show
  // up in these stored lists.
  expect(await starred()).toEqual([false, false]);
  await CoreCourses.setFavouriteCourse(2, true);
  playConnection('none');
  expect(await starred()).toEqual([true, true]);
});

test('changes what a site can remember', async () => {
  await CoreCourses.setFavouriteCourse(2, true);
  // Course 3 was a favourite before, so the new star must not replace the old one.
  expect((await CoreCourses.getUserCourses()).filter(({ isfavourite }) => isfavourite).map(({ id }) => id)).toEqual([
    2, 3,
  ]);
  await CoreCourses.logView('dashboard');
  expect(asked('core_my_view_page')).toEqual([{ page: 'dashboard' }]);
  vi.spyOn(site, 'wsAvailable').mockReturnValue(false);
  // Without the function on the site, logging a view sends nothing and does not reject, so the
  // count stays at 1.
  await CoreCourses.logView('my');
  expect(asked('core_my_view_page').length).toBe(1);
});

test('knows what is switched off', () => {
  const states = (): boolean[] => [
    CoreCourses.isDownloadCourseDisabledInSite(),
    CoreCourses.isDownloadCoursesDisabledInSite(),
    CoreCourses.isMyCoursesDisabledInSite(),
    CoreCourses.isSearchCoursesDisabledInSite(),
  ];
  expect(states()).toEqual([false, false, false, false]);
  // The two names switch off the first and the last of the four states and leave the others as
  // they are.
  site.setConfig({ tool_mobile_disabledfeatures: 'NoDelegate_CoreCourseDownload,CoreCourseOptionsDelegate_search' });
  expect(states()).toEqual([true, false, false, true]);
  // Without a current site, everything counts as switched off.
  CoreSites.unsetCurrentSite();
  expect(states()).toEqual([true, true, true, true]);

  const changed = vi.fn();
  CoreEvents.on(EVENT_DASHBOARD_DOWNLOAD_ENABLED_CHANGED, ({ enabled }) => changed(enabled));
  // Only a change is announced. The setting starts as false, so the first true and the final false
  // give an event, and the repeated true gives none.
  for (const enabled of [true, true, false]) CoreCourses.setCourseDownloadOptionsEnabled(enabled);
  expect(changed.mock.calls).toEqual([[true], [false]]);
});
