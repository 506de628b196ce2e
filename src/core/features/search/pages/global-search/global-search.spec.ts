/*
 * Tests the search page and its filters against a demo site, with a student logged in. The page
 * tests navigate by route and then compare the requests that the site received, since these show
 * which query, page and filters were really used. The filter tests create the component without
 * its template and collect the events it triggers. Requests are sent in the background, so many
 * checks wait for them to arrive.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreEvents } from '@/core/singletons/events';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreSearchGlobalSearchFiltersComponent } from '../../components/filters/filters';
import { CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED } from '../../constants';
import { CoreSearchLazyModule } from '../../search-lazy.module';
import { SEARCH_HISTORY_SITE_SCHEMA } from '../../services/search-history-db';
import type { CoreSearchGlobalSearchFilters } from '../../types';
import { CoreSearchGlobalSearchPage } from './global-search';

/**
 * An empty place to go to, so that the search page is no longer the current one.
 */
@Component({ template: '' })
class ElsewhereComponent {}

let demoSite: DemoSite, app: ReturnType<typeof usePages>;

beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [SEARCH_HISTORY_SITE_SCHEMA, USER_SITE_SCHEMA] });
  app = usePages([
    { path: 'search', loadChildren: () => CoreSearchLazyModule },
    { path: 'elsewhere', component: ElsewhereComponent },
  ]);
  await initializeDatabases();
  await logIn(demoSite, 'student');
  // Runs the search directly, without the dialogs that would otherwise surround it.
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showOperationModals').mockImplementation(
    (text, needsTranslate, search) => search(),
  );
});

/**
 * Takes the last instance, as more than one search page may be present after navigating.
 */
const pageInFront = (): CoreSearchGlobalSearchPage =>
  app.debugElement.queryAll(({ componentInstance }) => componentInstance instanceof CoreSearchGlobalSearchPage).at(-1)!
    .componentInstance as CoreSearchGlobalSearchPage;
/**
 * Gives the parameters of the requests with this name, so an index picks one of several calls:
 * searches()[1] is the second search.
 */
const received = (wanted: string): unknown[] =>
  demoSite.received.filter(({ name }) => name === wanted).map(({ params }) => params);
const searches = (): unknown[] => received('core_search_get_results');

test('searches for what it was opened with, and again once its filters have changed', async () => {
  await CoreNavigator.navigate('/search', { params: { query: 'br', courseId: 2 } });
  const page = await vi.waitUntil(pageInFront);
  const filters = { courseIds: [2] };
  // Once the view has been reported, the first search has been sent, and the next check can demand
  // that there was exactly one. Numbers arrive as text: course 2 is '2' and the first page is '0'.
  await vi.waitFor(() => expect(demoSite.received.map(({ name }) => name)).toContain('core_search_view_results'));
  expect(searches()).toEqual([{ query: 'br', page: '0', filters: { courseids: ['2'] } }]);

  // This dialog closes without a change. The filters are then not dirty, so the number of searches
  // stays at 1.
  const modal = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'openSideModal').mockResolvedValue(undefined);
  await page.openFilters();
  expect([searches().length, modal.mock.lastCall?.[0].componentProps]).toEqual([1, { hideCourses: true, filters }]);

  // This dialog changes the filters while it is open. The page takes them from the event, and
  // searches again only after the dialog has closed.
  modal.mockImplementation(async () => {
    CoreEvents.trigger(CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED, {
      ...filters,
      searchAreaCategoryIds: ['core-users'],
    });
    return undefined;
  });
  await page.openFilters();
  expect(searches()[1]).toMatchObject({ filters: { courseids: ['2'], areaids: ['core_user-user'] } });

  // Away from the search page, the event must not reach its filters. If it did, the empty object
  // would remove course 2.
  await CoreNavigator.navigate('/elsewhere');
  CoreEvents.trigger(CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED, {});
  expect(page.resultsSource.getFilters()).toMatchObject(filters);
});

type Filters = CoreSearchGlobalSearchFiltersComponent;
/**
 * The category ids in the order of the entries; the first case needs 'core-courses' to be first.
 */
const ALL = ['core-courses', 'core-users', 'core-course-content'];

// Each row has a name, the inputs, the action, and the events expected in order. Unchecking one
// category lists the other two, and checking it again gives {}, as a full choice is no limit. A
// course passed in stays in the event, even if it is hidden and not in the user's list.
test.each<[string, Partial<Filters>, (filters: Filters) => void, CoreSearchGlobalSearchFilters[]]>([
  [
    'one and back',
    {},
    (filters) => {
      const [first] = filters.categories.entries;
      filters.check(first, false);
      filters.check(first, true);
    },
    [{ searchAreaCategoryIds: ALL.slice(1) }, {}],
  ],
  ['all off', {}, (filters) => filters.checkAll(filters.categories, false), [{ searchAreaCategoryIds: [] }]],
  [
    'a course',
    { filters: { courseIds: [2] } },
    (filters) => filters.checkAll(filters.categories, true),
    [{ courseIds: [2] }],
  ],
  [
    "a hidden course that is not the user's",
    { hideCourses: true, filters: { courseIds: [5] } },
    (filters) => filters.checkAll(filters.categories, true),
    [{ courseIds: [5] }],
  ],
])('tells the filters: %s', async (_, inputs, act, expected) => {
  const filters = TestBed.runInInjectionContext(() => new CoreSearchGlobalSearchFiltersComponent());
  const told: CoreSearchGlobalSearchFilters[] = [];
  CoreEvents.on(CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED, (data) => told.push(data));
  // The inputs have to be set before ngOnInit, which reads them once. The listener is already
  // active, so an event during loading would fail the test.
  await Object.assign(filters, inputs).ngOnInit();
  act(filters);
  expect(told).toEqual(expected);
  // Loading again must keep what is checked and must not double the three entries. All are checked
  // exactly when the last event named no categories; an empty array counts as a limit.
  await filters.refresh();
  expect([filters.categories.allChecked, filters.categories.entries.length]).toEqual([
    !expected.at(-1)?.searchAreaCategoryIds,
    3,
  ]);
});

// Opens the search in course 2, leaves, and opens it again without a course. The second search
// must start at page 0 without the course filter, while the first is still reported with its own
// query and filters. The field must show the new text too.
test('begins anew when it is opened for something else', async () => {
  await CoreNavigator.navigate('/search', { params: { query: 'br', courseId: 2 } });
  await vi.waitFor(() => expect(searches().length).toBe(1));
  await CoreNavigator.navigate('/elsewhere');
  await CoreNavigator.navigate('/search', { params: { query: 'arch' } });
  await vi.waitFor(() => expect(searches()[1]).toMatchObject({ query: 'arch', page: '0' }));
  expect(searches()[1]).not.toHaveProperty('filters.courseids');
  await vi.waitFor(() =>
    expect(received('core_search_view_results')[0]).toMatchObject({ query: 'br', filters: { courseids: ['2'] } }),
  );
  await vi.waitFor(() => expect((app.nativeElement as HTMLElement).querySelector('input')?.value).toBe('arch'));
});
