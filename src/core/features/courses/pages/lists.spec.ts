/*
 * Tests the list and category pages against a simulated site, with real routes and navigation.
 * Each test logs in, opens a page by its path, waits until the page says that it has loaded, and
 * then mostly drives the component directly. The simulated site records the calls it receives and
 * can be told to fail, so the tests check what is shown as well as what was asked for. The site
 * variable is set by openList alone, so a test that uses it must open a list first.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { type CoreNavigationParams, CoreNavigator, CoreNavigatorService } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { ACTION_ENROL, EVENT_MY_COURSES_UPDATED } from '../constants';
import { CoreCoursesCategoriesPage } from './categories/categories';
import { CoreCoursesListPage } from './list/list';

let demoSite: DemoSite, site: CoreSite, app: ReturnType<typeof usePages>;

beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [USER_SITE_SCHEMA] });
  app = usePages([
    { path: 'courses', loadChildren: async () => (await import('../courses-lazy.module')).CoreCoursesLazyModule },
  ]);
  await initializeDatabases();
});

const asked = (name: string): unknown[] =>
  demoSite.received.filter((call) => call.name === name).map(({ params }) => params);

/** The page of a class that was opened last. */
function pageOf<T>(type: new () => T): T {
  const pages = app.debugElement.queryAll(({ componentInstance }) => componentInstance instanceof type);
  // Earlier pages can still be in the tree, so the last match counts. With no match this throws,
  // which makes waitFor try again.
  return pages.at(-1)!.componentInstance as T;
}

async function openList(params?: CoreNavigationParams, username = 'student'): Promise<CoreCoursesListPage> {
  site = await logIn(demoSite, username);
  await CoreNavigator.navigate('/courses/list', { params });
  await vi.waitFor(() => expect(pageOf(CoreCoursesListPage).loaded).toBe(true));
  return pageOf(CoreCoursesListPage);
}

const idsOf = ({ courses }: { courses: { id: number }[] }): number[] => courses.map(({ id }) => id);
/**
 * The page calls back after a failed load too, so the promise resolves in both cases.
 */
const loadMore = (page: CoreCoursesListPage): Promise<void> =>
  new Promise((resolve) => void page.loadMoreCourses(resolve));

test("shows the user's courses page by page, and asks for the same ones after a failure", async () => {
  const tell = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  const page = await openList(undefined, 'busy');
  const total = demoSite.courses.filter(({ students }) => students.includes('busy')).length;
  expect([page.showOnlyEnrolled, page.courses.length, page.canLoadMore]).toEqual([true, 20, true]);

  // The whole list was read on opening, so the failures set up here are meant for the details of
  // the second page.
  demoSite.failNext('dmlreadexception', { functionName: 'core_course_get_courses_by_field' });
  vi.spyOn(site, 'readObservable').mockImplementationOnce(() => {
    throw new Error('No');
  });
  await loadMore(page);
  expect([page.courses.length, page.loadMoreError, tell.mock.lastCall?.[1]]).toEqual([
    20,
    true,
    'core.courses.errorloadcourses',
  ]);
  demoSite.failures.length = 0;

  while (page.canLoadMore) await loadMore(page);
  // The failed page added nothing, so the next try started at 20 again. Equal set size and length
  // show that no course came twice, and the total that none was skipped.
  expect([new Set(idsOf(page)).size, page.courses.length, page.loadMoreError]).toEqual([total, total, false]);
});

test('asks for the whole list again when there was none', async () => {
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  demoSite.failNext('dmlreadexception', { functionName: 'core_course_get_courses_by_field' });
  const page = await openList({ mode: 'all' });
  expect([page.courses.length, page.loadMoreError]).toEqual([0, true]);
  // The load has begun but has no answer yet when the flag is checked. The flag falls only when
  // courses have arrived.
  const loading = loadMore(page);
  // otherwise the page would say during the load that there are no courses
  expect(page.loadMoreError).toBe(true);
  await loading;
  expect([page.courses.length, page.loadMoreError]).toEqual([20, false]);
});

test('lists all courses but the site home, and reads them anew', async () => {
  const page = await openList({ mode: 'all' });
  expect([idsOf(page)[0], page.courses.length]).toEqual([2, 20]);
  const before = asked('core_course_get_courses_by_field').length;
  await page.refreshCourses();
  // Every earlier call has to be sent once more, for the whole list as well as for the loaded
  // page; one answered from the cache would leave the count below double.
  expect(asked('core_course_get_courses_by_field').length).toBe(2 * before);
});

test('searches, among all courses or those of the user', async () => {
  const page = await openList({ mode: 'search' });
  // Search mode without a text sends no request, yet the page counts as loaded; otherwise openList
  // would wait in vain.
  expect([page.searchMode, page.courses, asked('core_course_search_courses')]).toEqual([true, [], []]);

  await page.search('how');
  expect(page.courses.length).toBeGreaterThan(2);
  page.showOnlyEnrolled = true;
  await page.toggleEnrolled();
  // Switching keeps the search text, so the same search runs again, now among the user's courses.
  expect([idsOf(page), page.searchTotal]).toEqual([[2, 3], 2]);
  await page.clearSearch();
  // Clearing the search leaves showOnlyEnrolled on, so the user's three courses come back and not
  // all courses of the site.
  expect([idsOf(page), page.searchMode]).toEqual([[2, 3, 5], false]);
});

test('shows the other list that the next link asks for', async () => {
  const page = await openList({ mode: 'search' });
  await page.search('how');
  await CoreNavigator.navigate('/courses/list', { params: { mode: 'all' } });
  await vi.waitFor(() => expect([page.searchMode, page.courses.length]).toEqual([false, 20]));
  await vi.waitFor(() => expect((app.nativeElement as HTMLElement).querySelector('input')?.value).toBe(''));
});

test('a search that comes back empty ends the list, and a late answer changes nothing', async () => {
  const page = await openList({ mode: 'all' });
  // Both calls begin at once, and the search gets the later list number, so the list that
  // clearSearch asked for can't overwrite the result.
  await Promise.all([page.clearSearch(), page.search('mountains')]);
  expect(idsOf(page)).toEqual([3]);

  // The total of 9 promises more than has arrived. An empty page ends the list nonetheless, or the
  // page would go on asking.
  vi.spyOn(site, 'read').mockResolvedValueOnce({ total: 9, courses: [] });
  await page.search('nothing');
  expect([page.canLoadMore, page.searchTotal]).toEqual([false, 9]);
});

test('a site without a search shows its courses', async () => {
  demoSite.disabledFeatures = ['CoreCourseOptionsDelegate_search'];
  const page = await openList({ mode: 'search' });
  expect([page.searchMode, page.searchEnabled, page.courses.length]).toEqual([false, false, 20]);
});

async function openCategory(id: number | 'root'): Promise<CoreCoursesCategoriesPage> {
  await CoreNavigator.navigate(`/courses/categories/${id}`);
  // The id is checked too, as the page opened before may still be found and has already loaded.
  // For root, Number gives NaN and the expected id becomes 0.
  await vi.waitFor(() =>
    expect(pageOf(CoreCoursesCategoriesPage)).toMatchObject({ categoryId: Number(id) || 0, categoriesLoaded: true }),
  );
  return pageOf(CoreCoursesCategoriesPage);
}

test('shows categories with what is in them', async () => {
  await logIn(demoSite, 'student');
  const root = await openCategory('root');
  expect([
    root.title,
    root.categories.map(({ name }) => name),
    root.courses,
    asked('core_course_get_courses_by_field'),
  ]).toEqual(['Course categories', ['Engineering', 'Earth &amp; sky', 'Languages', 'People'], [], []]);

  const page = await openCategory(1);
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  expect([page.title, page.categories.map(({ name }) => name), page.courses.length]).toEqual([
    'Engineering',
    ['Workshops &amp; tools'],
    16,
  ]);
  // The switch goes on, off and on again to show that filtering starts from all 16 courses, not
  // from the list on show, and gives the same result twice.
  for (const showOnlyEnrolled of [true, false, true]) {
    page.showOnlyEnrolled = showOnlyEnrolled;
    await page.filterEnrolled();
    expect(page.courses.length).toBe(showOnlyEnrolled ? 1 : 16);
  }
  await page.openCategory(5);
  expect(navigate).toHaveBeenCalledWith('courses/categories/5', { params: { enrolled: true } });
});

test('follows an enrolment elsewhere', async () => {
  const page = await openList();
  demoSite.courses.find(({ id }) => id === 4)!.students.push('student');
  // Without this the page could get its list from the cache, which lacks course 4.
  await site.invalidateWsCache();
  CoreEvents.trigger(EVENT_MY_COURSES_UPDATED, { action: ACTION_ENROL, courseId: 4 }, site.getId());
  await vi.waitFor(() => expect(idsOf(page)).toEqual([2, 3, 4, 5]));
});
