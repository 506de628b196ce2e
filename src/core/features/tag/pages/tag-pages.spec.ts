/*
 * Tests where links to tags lead, and how the pages behave while a simulated site answers late,
 * fails or has nothing to give. The link test replaces the navigation and looks at its arguments.
 * The page tests load the real routes of the feature, log in and read the state of the page
 * components. Their steps build on one another, so a page has to settle before the next step.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreCourseModulesTagAreaHandler } from '@/core/features/course/services/handlers/modules-tag-area';
import { SEARCH_HISTORY_SITE_SCHEMA } from '@/core/features/search/services/search-history-db';
import { CoreUserTagAreaHandler } from '@/core/features/user/services/handlers/tag-area';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator, CoreNavigatorService } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { holdAnswers, logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreTagFeedComponent } from '../components/components.module';
import { CoreTagIndexLinkHandler } from '../services/handlers/index-link';
import { CoreTagSearchLinkHandler } from '../services/handlers/search-link';
import { CoreTagAreaDelegate } from '../services/tag-area-delegate';
import { CoreTagLazyModule } from '../tag-lazy.module';
import { CoreTagIndexPage } from './index/index';
import { CoreTagIndexAreaPage } from './index-area/index-area';

/**
 * What the index link handler passes on for a link without parameters. The cases override just the
 * values that their links give.
 */
const NONE = { tagId: 0, tagName: '', collectionId: 0, areaId: 0, fromContextId: 0, contextId: 0, recursive: 1 };

// A name needs its collection: "C#" with tc 1 opens the index, while "x" alone leads to the
// search. The id "x" is no number and becomes 0, so it names no tag either.
test.each([
  ['/tag/index.php', { tag: 'C#', tc: '1' }, '/tag/index', { ...NONE, tagName: 'C#', collectionId: 1 }],
  ['/tag/index.php', { id: '5', ta: '3', rec: '0' }, '/tag/index-area', { ...NONE, tagId: 5, areaId: 3 }],
  ['/tag/index.php', { tag: 'x' }, '/tag/search', undefined],
  ['/tag/index.php', { id: 'x' }, '/tag/search', undefined],
  ['/tag/search.php', { tc: '2', query: 'R&D' }, '/tag/search', { collectionId: 2, query: 'R&D' }],
])('a link to %s with %j leads to %s', async (url, given, path, params) => {
  const navigate = vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockResolvedValue(true);
  const handler = [CoreTagIndexLinkHandler, CoreTagSearchLinkHandler].find((candidate) => candidate.handles(url))!;
  await handler.getActions(['site'], url, given)[0].action('site');
  expect(navigate).toHaveBeenCalledWith(path, { siteId: 'site', ...(params && { params }) });
});

test('shows what carries a tag, kind by kind, and no answer for another kind', async () => {
  const demoSite = await useDemoSite({ schemas: [SEARCH_HISTORY_SITE_SCHEMA, USER_SITE_SCHEMA] });
  const app = usePages([{ path: 'tag', loadChildren: () => CoreTagLazyModule }]);
  await initializeDatabases();
  [CoreCourseModulesTagAreaHandler, CoreUserTagAreaHandler].forEach((handler) =>
    CoreTagAreaDelegate.registerHandler(handler),
  );
  await logIn(demoSite, 'student');
  // Handlers are enabled asynchronously after the login, so the index has to be opened later than
  // that.
  await vi.waitUntil(() => CoreTagAreaDelegate.hasHandler('core/user', true));
  // Finds a page in the rendered tree. The last match is taken, as earlier instances may still be
  // there.
  const pageOf = <T>(type: new () => T): T =>
    app.debugElement.queryAll(({ componentInstance }) => componentInstance instanceof type).at(-1)!
      .componentInstance as T;

  await CoreNavigator.navigate('/tag/index', { params: { tagName: 'R&D', collectionId: 1 } });
  const index = pageOf(CoreTagIndexPage);
  await vi.waitUntil(() => index.loaded);
  expect([index.areas.map(({ nameKey, badge }) => [nameKey, badge]), index.hasUnsupportedAreas]).toEqual([
    [
      ['core.tag.tagarea_course_modules', '5+'],
      ['core.tag.tagarea_user', '1'],
    ],
    false,
  ]);

  // Only counts first pages: when there is room left, the list loads others by itself.
  const countFirstPages = (): number =>
    demoSite.received.filter(
      ({ name, params }) =>
        name === 'core_tag_get_tagindex_per_area' && (params as { tagindex: { page: string } }).tagindex.page === '0',
    ).length;
  const [modules, people] = index.areas;
  await index.openArea(modules);
  const area = pageOf(CoreTagIndexAreaPage);
  await vi.waitUntil(() => area.loaded);
  // The one first page is the index's own request. The area starts with the items that the index
  // already has, so it does not ask for them again.
  expect([area.items.slice(0, 5), countFirstPages()]).toEqual([modules.items, 1]);

  // Not awaited yet: the page changes to another area while more modules are loading, and what
  // arrives late must not end up among the people.
  const more = new Promise<void>((resolve) => void area.loadMore(resolve));
  await CoreNavigator.navigate('/tag/index/index-area', { params: { ...index.params, areaId: people.id } });
  await more;
  await vi.waitUntil(() => area.loaded);
  expect([area.items, area.areaNameKey]).toEqual([people.items, people.nameKey]);

  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  demoSite.failNext('nope', { functionName: 'core_tag_get_tagindex_per_area' });
  await CoreNavigator.navigate('/tag/index/index-area', { params: { ...index.params, areaId: modules.id } });
  // loaded may still be true from the previous area, so the error is needed to know that the
  // failed request is over.
  await vi.waitUntil(() => area.loaded && area.loadMoreError);
  // Loading more after the failure starts again with the first page and clears the error.
  await new Promise<void>((resolve) => void area.loadMore(resolve));
  expect([area.items.slice(0, 5), area.loadMoreError, area.areaComponent]).toEqual([
    modules.items,
    false,
    CoreTagFeedComponent,
  ]);
});

// The first load reports the missing items once. The refresh then ends only after the page was
// left, and the count must stay at one.
test('tells nobody of a tag without items who has gone on to another page', async () => {
  const demoSite = await useDemoSite();
  const app = usePages([
    { path: 'tag', loadChildren: () => CoreTagLazyModule },
    { path: 'elsewhere', component: CoreTagFeedComponent },
  ]);
  await initializeDatabases();
  await logIn(demoSite, 'student');
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue(null);
  await CoreNavigator.navigate('/tag/index', { params: { tagName: 'nothing', collectionId: 1 } });
  const index = app.debugElement.query(({ componentInstance }) => componentInstance instanceof CoreTagIndexPage)
    .componentInstance as CoreTagIndexPage;
  await vi.waitUntil(() => index.loaded);
  expect(showError).toHaveBeenCalledOnce();

  // Holds back the answers so that the refresh is still waiting when the page is left.
  const { release } = holdAnswers(demoSite);
  const refresh = index.refreshData();
  await CoreNavigator.navigate('/elsewhere');
  release();
  await refresh;
  expect(showError).toHaveBeenCalledOnce();
});
