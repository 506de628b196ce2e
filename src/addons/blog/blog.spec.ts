/*
 * Tests the blog from the entries page down to its handlers and the requests that reach the demo
 * site. Most page tests build the page class without a template, feed it parameters through a
 * subject and read its fields; one goes through the real router instead. The requests that the
 * site has received show which pages and filters were asked for.
 */
import { Injector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute } from '@angular/router';
import { BehaviorSubject } from 'rxjs';
import { expect, test, vi } from 'vitest';
import { blogOf, writeBlog } from '../../../demo-site/data/blog';
import type { DemoSite } from '../../../demo-site/site';
import { CoreUserHandlerContext } from '@/core/features/user/services/user-delegate';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreFilepoolProvider } from '@/core/services/filepool';
import { CoreNavigator, CoreNavigatorService } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite, useLoggedInSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { AddonBlogLazyModule } from './blog-lazy.module';
import { AddonBlogEntriesPage } from './pages/entries/entries';
import { AddonBlog, AddonBlogProvider } from './services/blog';
import { AddonBlogCourseOptionHandler } from './services/handlers/course-option';
import { AddonBlogIndexLinkHandler } from './services/handlers/index-link';
import { AddonBlogUserHandler } from './services/handlers/user';

const BRIDGES = 2;
const MOUNTAINS = 3;
const READS = 'core_blog_get_entries';

/**
 * For each reading, the page and how many filters came with it: ['0', 1] is the first page with
 * one filter. Pages arrive as strings.
 */
const pagesAsked = ({ received }: DemoSite) =>
  received
    .filter(({ name }) => name === READS)
    .map(({ params: { page, filters } }) => [page, (filters as unknown[]).length]);

/** 25 entries, 3 of them by the user, who looks at the blog of the site. */
async function usePage(
  params: Record<string, string> = {},
): Promise<{ demoSite: DemoSite; page: AddonBlogEntriesPage; queryParams: BehaviorSubject<Record<string, string>> }> {
  const { demoSite } = await useLoggedInSite('aino', { schemas: [USER_SITE_SCHEMA] });
  // Emptied in place, since the site keeps using the same array.
  blogOf(demoSite).length = 0;
  // The user's entries are those of days 5, 15 and 25. Listed newest first in pages of ten, each
  // of the three pages holds one of them.
  for (let day = 25; day > 0; day--)
    writeBlog(demoSite, day % 10 === 5 ? 'aino' : 'bilal', `Day ${day}`, 'T', { daysAgo: day });
  const queryParams = new BehaviorSubject(params);
  // Stands in for the route with just what the page reads from it. The empty path means that ids
  // can come from the query alone.
  const injector = Injector.create({
    parent: TestBed.inject(Injector),
    providers: [{ provide: ActivatedRoute, useValue: { queryParams, snapshot: { pathFromRoot: [] } } }],
  });
  // The page calls inject() while its fields are set up, which works only within an injection
  // context.
  const page = runInInjectionContext(injector, () => new AddonBlogEntriesPage());
  vi.spyOn(TestBed.inject(CoreNavigatorService), 'getRouteParam').mockReturnValue(undefined);
  // A parameter that is missing becomes NaN and then undefined, so it sets no filter.
  vi.spyOn(TestBed.inject(CoreNavigatorService), 'getRouteNumberParam').mockImplementation(
    (name, options) => Number(options?.params?.[name]) || undefined,
  );
  // Angular doesn't manage this instance, so its life cycle has to be started by hand.
  page.ngOnInit();
  await vi.waitUntil(() => page.loaded);
  return { demoSite, page, queryParams };
}

/**
 * Stops after nine pages, so a list that never ends fails an expectation instead of hanging the
 * test.
 */
async function readToTheEnd(page: AddonBlogEntriesPage): Promise<void> {
  for (let left = 9; page.canLoadMore && left; left--) await page.loadMore();
}

test('both views keep their place in the list, also after a refresh', async () => {
  const { demoSite, page } = await usePage();
  expect([page.title, page.showMyEntriesToggle, page.contextLevel]).toEqual([
    'addon.blog.siteblogheading',
    true,
    'system',
  ]);
  await readToTheEnd(page);
  // Pages of 10, 10 and 5 reach the total of 25, so no empty page is needed to see the end.
  expect([page.shownEntries.length, page.canLoadMore]).toEqual([25, false]);

  await page.onlyMyEntriesToggleChanged(true);
  // The three were already loaded with the full list, so the switch asks for nothing. Whether the
  // site has more of them is still open.
  expect([page.shownEntries.length, page.canLoadMore]).toEqual([3, true]);
  await page.loadMore();
  // Since 3 entries fill no page of ten, the user's list is read from page 0. It brings the same
  // three again, which are merged by id.
  expect([page.shownEntries.length, page.canLoadMore, pagesAsked(demoSite).at(-1)]).toEqual([3, false, ['0', 1]]);

  await page.refresh();
  // Refreshing replaces all entries by the user's own, and sends the full list back to its first
  // page. Reading on after the switch must therefore find all 25 again.
  expect(page.entries).toHaveLength(3);
  await page.onlyMyEntriesToggleChanged(false);
  await readToTheEnd(page);
  expect([page.shownEntries.length, page.loadMoreError]).toEqual([25, false]);
  // The view is logged once for the page, however many readings there were.
  expect(demoSite.received.filter(({ name }) => name === 'core_blog_view_entries')).toHaveLength(1);
});

test('reading ends where the site has nothing more, whatever it counts', async () => {
  const { demoSite, page } = await usePage();
  // The new entry moves the others down by one. Page 1 repeats day 10, page 2 ends with day 25,
  // and 25 entries are known where the site counts 26. The empty page 3 ends the list, after three
  // requests.
  writeBlog(demoSite, 'bilal', 'Posted a moment ago', 'T');
  demoSite.received.length = 0;
  await readToTheEnd(page);
  expect([page.canLoadMore, pagesAsked(demoSite).length]).toEqual([false, 3]);
});

// The page with index 1 is asked for before the switch is flipped. Day 5 is loaded already, so the
// flip itself reads nothing, and the answer must advance the full list alone.
test('an answer counts for the view that asked for it', async () => {
  const { page } = await usePage();
  const loading = page.loadMore();
  await page.onlyMyEntriesToggleChanged(true);
  await loading;
  expect([page.pageLoaded, page.userPageLoaded]).toEqual([2, 0]);
});

test('an answer that comes late is not taken for the blog that was opened since', async () => {
  const { page, queryParams } = await usePage();
  const late = Promise.withResolvers<never>();
  // Holds the next reading back, which is that of the course; the one of the user after it goes to
  // the site.
  vi.spyOn(TestBed.inject(AddonBlogProvider), 'getEntries').mockReturnValueOnce(late.promise);
  queryParams.next({ courseId: '2' });
  queryParams.next({ userId: '9' });
  late.reject(new Error('Too late'));
  // The page began waiting for this promise earlier, so its own handling of the failure has
  // started by the time this goes on.
  await late.promise.catch(() => undefined);
  // The failure must neither show as an error nor end the loading of the second blog, which is
  // still under way.
  expect([page.loaded, page.loadMoreError]).toEqual([false, false]);
  await vi.waitUntil(() => page.loaded);
});

// Course 1 is the site home, so its context stays the system. With both ids, the course wins over
// the user. An author in the filter takes the switch away.
test.each([
  [{ userId: '3' }, 'user', false, { userid: 3 }],
  [{ courseId: '1' }, 'system', true, { courseid: 1 }],
  [{ courseId: '2', userId: '3' }, 'course', false, { courseid: 2, userid: 3 }],
])('opened with %j, texts are those of the %s', async (params, context, hasToggle, filter) => {
  const { page } = await usePage(params);
  expect([page.title, page.contextLevel, page.showMyEntriesToggle, page.filter]).toEqual([
    'addon.blog.blogentries',
    context,
    hasToggle,
    filter,
  ]);
});

// The id stands in the path of the parent route and not in the query, so the page has to collect
// parameters from the root down.
test('the tab of a course has the entries of that course', async () => {
  const demoSite = await useDemoSite({ schemas: [USER_SITE_SCHEMA] });
  usePages([{ path: 'course/:courseId', children: [{ path: 'blog', loadChildren: () => AddonBlogLazyModule }] }]);
  await initializeDatabases();
  await logIn(demoSite, 'aino');
  await CoreNavigator.navigate(`/course/${BRIDGES}/blog`);
  const read = await vi.waitUntil(() => demoSite.received.find(({ name }) => name === READS));
  expect(read.params['filters']).toEqual([{ name: 'courseid', value: String(BRIDGES) }]);
});

test('pictures of a text come from the site, and the order of filters makes no difference', async () => {
  const { site } = await useLoggedInSite();
  // Names are sorted in the key, or the same filter would be stored twice.
  expect(AddonBlog.getEntriesCacheKey({ userid: 3, courseid: 5 })).toBe('addonBlog:{"courseid":5,"userid":3}');
  const {
    entries: [{ summaryfiles, attachmentfiles }],
  } = await AddonBlog.getEntries({ courseid: BRIDGES });
  expect([summaryfiles?.length, attachmentfiles?.length]).toEqual([1, 1]);

  // Replaced so that nothing is downloaded and the files can be looked at.
  const add = vi.spyOn(TestBed.inject(CoreFilepoolProvider), 'addFilesToQueue').mockResolvedValue();
  await AddonBlogCourseOptionHandler.prefetch({ id: BRIDGES } as never);
  expect(add.mock.calls).toEqual([[site.getId(), [attachmentfiles![0], summaryfiles![0]], 'blog', expect.any(Number)]]);
});

test('a course has a blog where teachers have put it, and a site decides where else it is', async () => {
  const { site } = await useLoggedInSite();
  const { SITE, USER_MENU } = CoreUserHandlerContext;
  // Without a third value the option is left out altogether, which is not the same as false: the
  // second course has a blog in the one case and none in the other.
  const isEnabled = (id: number, blogs?: boolean) =>
    AddonBlogCourseOptionHandler.isEnabledForCourse(id, undefined, blogs === undefined ? {} : { blogs });
  expect(await Promise.all([isEnabled(BRIDGES, true), isEnabled(MOUNTAINS), isEnabled(MOUNTAINS, false)])).toEqual([
    false,
    true,
    false,
  ]);
  // Names the feature of profiles. The user menu has a name of its own, so the blog stays there.
  site.setConfig({ ...site.getStoredConfig(), tool_mobile_disabledfeatures: 'CoreUserDelegate_AddonBlog:blogs' });
  expect(
    await Promise.all([SITE, USER_MENU].map((context) => AddonBlogUserHandler.isEnabledForContext(context))),
  ).toEqual([false, true]);
});

test('a link opens what it names', async () => {
  await useLoggedInSite();
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  // The ids turn from strings to numbers and get the names that the page knows; parameters it has
  // no use for are dropped. The site is the one given to the action.
  await AddonBlogIndexLinkHandler.getActions([], '', { courseid: '4', modid: '12', other: 'x' })[0].action('a');
  expect(navigate).toHaveBeenCalledWith('/blog', { siteId: 'a', params: { courseId: 4, cmId: 12 } });
});
