/*
 * Tests the overview, starred and recently accessed blocks as real components against a demo site.
 * Each test gets a new site, shows a block with `show`, and then either triggers events with
 * `tell` or calls the block, and compares the ids it lists. `show` empties the log of requests at
 * its end, so `received` tells what was asked for after loading. Some tests change the demo site
 * or the connection first to see what the block can do from stored data.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../demo-site/site';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import type { CoreBlockBaseComponent } from '@/core/features/block/classes/base-block-component';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper, CoreCourseHelperProvider } from '@/core/features/course/services/course-helper';
import { BRIDGES, useCourses } from '@/core/features/course/testing';
import {
  ACTION_ENROL,
  ACTION_STATE_CHANGED,
  ACTION_VIEW,
  EVENT_MY_COURSES_UPDATED,
  STATE_FAVOURITE,
  STATE_HIDDEN,
} from '@/core/features/courses/constants';
import { CoreCoursesDashboard, CoreCoursesDashboardProvider } from '@/core/features/courses/services/dashboard';
import type { CoreCoursesUpdatedPayload } from '@/core/features/courses/types';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection } from '@/testing/demo-site';
import {
  AddonBlockMyOverviewComponent,
  AddonBlockMyOverviewComponentsModule,
} from './myoverview/components/myoverview/myoverview';
import {
  AddonBlockRecentlyAccessedCoursesComponent,
  AddonBlockRecentlyAccessedCoursesComponentsModule,
} from './recentlyaccessedcourses/recentlyaccessedcourses';
import {
  AddonBlockStarredCoursesComponent,
  AddonBlockStarredCoursesComponentsModule,
} from './starredcourses/starredcourses';
import { AddonBlockStarredCourses } from './starredcourses/services/starredcourses';

/**
 * The ids of two courses of the demo site. MOUNTAINS is the one that is starred at the start;
 * NIGHT has to be given the student before the overview lists it.
 */
const MOUNTAINS = 3;
const NIGHT = 4;
let demoSite: DemoSite, site: CoreSite;
// Angular doesn't let a test module be configured once something has been injected, so this comes
// before useCourses.
beforeEach(async () => {
  TestBed.configureTestingModule({
    imports: [
      AddonBlockMyOverviewComponentsModule,
      AddonBlockRecentlyAccessedCoursesComponentsModule,
      AddonBlockStarredCoursesComponentsModule,
    ],
  });
  ({ demoSite, site } = await useCourses());
});

/** Shows a block as the site has set it up on "My courses". */
async function show<T extends CoreBlockBaseComponent>(component: new () => T): Promise<T> {
  // Takes the first of the main blocks and uses its record for whichever component is shown.
  const {
    mainBlocks: [block],
  } = await CoreCoursesDashboard.getDashboardBlocks(undefined, undefined, CoreCoursesDashboardProvider.MY_PAGE_COURSES);
  const fixture = TestBed.createComponent(component);
  fixture.componentRef.setInput('block', block);
  fixture.autoDetectChanges();
  await fixture.componentInstance.ready();
  // Empties the log in place, so the requests of the loading don't count in later checks.
  demoSite.received.length = 0;
  return fixture.componentInstance;
}

/**
 * The cast lets a test leave out the fields that don't matter to it.
 */
const tell = (payload: Partial<CoreCoursesUpdatedPayload>): void =>
  CoreEvents.trigger(EVENT_MY_COURSES_UPDATED, payload as CoreCoursesUpdatedPayload, site.getId());
const idsOf = (courses: { id: number }[]): number[] => courses.map(({ id }) => id);
const received = (): string[] => demoSite.received.map(({ name }) => name);

test('the overview follows what happens to courses, and reads them again when there is a new one', async () => {
  const block = await show(AddonBlockMyOverviewComponent);
  const [first, ...others] = idsOf(block.filteredCourses);
  block.sortCourses('lastaccess');
  // The list is sorted by last access now, so opening a course has to bring it to the front.
  tell({ action: ACTION_VIEW, courseId: others[1] });
  expect(idsOf(block.filteredCourses)[0]).toBe(others[1]);
  tell({ action: ACTION_STATE_CHANGED, state: STATE_HIDDEN, value: true, courseId: first });
  expect(idsOf(block.filteredCourses)).not.toContain(first);
  // Both changes have to be made in the list at hand, without reading the courses again.
  expect(received()).not.toContain('core_enrol_get_users_courses');

  // The demo site has to know of the enrolment before the event, as the block reads the list again
  // in answer to it.
  demoSite.courses.find(({ id }) => id === NIGHT)!.students.push('student');
  tell({ action: ACTION_ENROL, courseId: NIGHT });
  await vi.waitFor(() => expect(idsOf(block.allCourses)).toContain(NIGHT));
  expect(await site.getLocalSiteConfig('AddonBlockMyOverviewSort')).toBe('lastaccess');
});

test.each(['its first course', 'any of its courses'])(
  'the overview can be sorted by who never opened %s',
  async (which) => {
    const night = demoSite.courses.find(({ id }) => id === NIGHT)!;
    // In the second case nobody is enrolled any more, so NIGHT, which gets the student next, is
    // the only course left.
    if (which.startsWith('any')) demoSite.courses.forEach((course) => (course.students = []));
    // The new name puts NIGHT first by name, and the check after loading also wants sorting to
    // stay enabled.
    Object.assign(night, { fullname: 'A night', students: ['student'] });
    const block = await show(AddonBlockMyOverviewComponent);
    expect([idsOf(block.filteredCourses)[0], block.sort.enabled]).toEqual([NIGHT, true]);
  },
);

test('the overview searches among the courses of a place without asking again', async () => {
  const block = await show(AddonBlockMyOverviewComponent);
  expect(block.filters.customFilters.map(({ name }) => name)).toEqual(['On campus', 'Online']);
  await block.filterOptionsChanged('custom-0');
  const ids = idsOf(block.filteredCourses);
  expect(ids).toContain(BRIDGES);
  expect(ids).not.toContain(MOUNTAINS);

  // Without the site, the search can work only on courses that are already loaded.
  demoSite.offline = true;
  await block.filterTextChanged({ value: 'bridges' });
  expect(idsOf(block.filteredCourses)).toEqual([BRIDGES]);

  demoSite.offline = false;
  // Takes the last search bar of the document, in case there are several.
  const findField = (): Element | undefined => [...document.querySelectorAll('ion-searchbar')].at(-1);
  const field = await vi.waitUntil(findField);
  // A refresh resets the text but keeps the chosen place, so the same ids as before the search are
  // expected.
  await block.doRefresh();
  expect([block.textFilter, idsOf(block.filteredCourses)]).toEqual(['', ids]);
  // `toBe` compares the element itself: a field that was built anew would lose the focus.
  expect(findField(), 'who types in the field can go on').toBe(field);
});

test('a download that ended with the app can be started again, and one that goes on is shown to its end', async () => {
  // Stores the state of a running download though none runs, as when the app was closed in the
  // middle of one.
  await Promise.all(demoSite.courses.map(({ id }) => CoreCourse.setCourseStatus(id, CoreConstants.DOWNLOADING)));
  const block = await show(AddonBlockMyOverviewComponent);
  const ready = { loading: false, statusTranslatable: 'core.courses.downloadcourses' };
  await vi.waitFor(() => expect(block.prefetchCoursesData).toMatchObject(ready));

  // Holds the mocked download open until the test resolves it.
  const end = new CorePromisedValue<void>();
  vi.spyOn(TestBed.inject(CoreCourseHelperProvider), 'prefetchCourses').mockImplementation(async (_, shown) => {
    // Writes into the object that it was given, so the block shows the progress only while it
    // keeps that same object.
    Object.assign(shown, { loading: true, badge: '1 / 3' });
    await end;
  });
  const download = block.prefetchCourses();
  // An event during the download makes the block look at its courses again, which must not replace
  // the progress.
  tell({ action: ACTION_VIEW, courseId: BRIDGES });
  // the block does the same when it loads
  await CoreCourseHelper.initPrefetchCoursesIcons(block.filteredCourses, { ...block.prefetchCoursesData });
  expect(block.prefetchCoursesData).toMatchObject({ loading: true, badge: '1 / 3' });
  end.resolve();
  await download;
  // The mock leaves the stored states as they were, so the button has to be ready in spite of
  // them.
  expect(block.prefetchCoursesData).toMatchObject(ready);
});

test('stars come and go at once', async () => {
  const block = await show(AddonBlockStarredCoursesComponent);
  const change = { action: ACTION_STATE_CHANGED, state: STATE_FAVOURITE } as const;
  expect(idsOf(block.courses)).toEqual([MOUNTAINS]);
  expect(block.courses[0]).toMatchObject({ categoryname: 'Earth &amp; sky', navOptions: {} });
  // The next check follows without waiting, so the course has to go before any answer of the site.
  tell({ ...change, courseId: MOUNTAINS, value: false });
  expect(block.courses).toEqual([]);
  // With no connection, the empty list has to come from what the app has stored, which shows that
  // this was updated too.
  playConnection('none');
  await vi.waitFor(async () => expect(await AddonBlockStarredCourses.getStarredCourses()).toEqual([]));
  playConnection('wifi');

  // The star is set on the site first, because the event brings just the id and the block no
  // longer lists any course to take the rest from.
  await site.write(
    'core_course_set_favourite_courses',
    { courses: [{ id: BRIDGES, favourite: true }] },
    { responseExpected: false },
  );
  tell({ ...change, courseId: BRIDGES, value: true });
  await vi.waitFor(() => expect(idsOf(block.courses)).toContain(BRIDGES));
});

test('a block that could not be loaded does not say that there is nothing', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Reads the blocks while there is a connection, so that `show` can still find them without one.
  await CoreCoursesDashboard.getDashboardBlocks(undefined, undefined, CoreCoursesDashboardProvider.MY_PAGE_COURSES);
  // Within this test `tell` is the spy on error messages and hides the helper of that name.
  const tell = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault');
  playConnection('none');
  const block = await show(AddonBlockStarredCoursesComponent);
  const find = (selector: string) => document.querySelector<HTMLElement>(selector);
  await vi.waitFor(() => expect(find('core-load-error ion-button')).toBeTruthy());
  // there is no error message at the start without a connection, as people know that they have none
  expect(tell).not.toHaveBeenCalled();

  playConnection('wifi');
  // The button of the error has to load the block again, now with a connection.
  find('core-load-error ion-button')!.click();
  await vi.waitFor(() => expect(find('core-courses-course-list-item')).toBeTruthy());
  expect(block.failed).toBe(false);
});

test('what was opened last comes first, also on sites that do not tell it', async () => {
  const block = await show(AddonBlockRecentlyAccessedCoursesComponent);
  const ids = idsOf(block.courses);
  expect(ids.length).toBeGreaterThan(1);
  tell({ action: ACTION_VIEW, courseId: ids[1] });
  // With ids [7, 8, 9], opening 8 gives [8, 7, 9], and the event for course 1 must not change
  // that.
  tell({ action: ACTION_VIEW, courseId: 1 });
  expect(idsOf(block.courses)).toEqual([ids[1], ids[0], ...ids.slice(2)]);
  expect(received()).toEqual([]);

  demoSite.missingFunctions.add('core_course_get_recent_courses');
  // Reads the site info again so that the app learns that the function is gone.
  await site.fetchSiteInfo();
  const oldBlock = await show(AddonBlockRecentlyAccessedCoursesComponent);
  // The other way of finding the courses may give more of them, so only the first ones are
  // compared.
  expect(idsOf(oldBlock.courses).slice(0, ids.length)).toEqual(ids);
});
