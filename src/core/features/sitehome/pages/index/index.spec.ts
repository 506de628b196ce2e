/*
 * Runs the front page inside a routed app against a demo site. Before each test, the site, the
 * route and the databases are set up anew. `open` then applies settings, logs in and waits for the
 * page's first load. The tests check what remains visible when a request fails, when a view is
 * logged, and how the page reacts to a block ID in its params.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { CoreBlockSideBlocksComponent } from '@/core/features/block/components/side-blocks/side-blocks';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { type CoreNavigationParams, CoreNavigator } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreSiteHomeIndexPage } from './index';

let demoSite: DemoSite, app: ComponentFixture<unknown>, dialogs: CoreDomUtilsProvider;

beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: COURSE_SCHEMAS });
  app = usePages([
    { path: 'site', loadChildren: async () => (await import('../../sitehome-lazy.module')).CoreSiteHomeLazyModule },
  ]);
  await initializeDatabases();
  dialogs = TestBed.inject(CoreDomUtilsProvider);
});

/**
 * The settings go first, as the page takes its entries from the site's stored config. Waiting for
 * `dataLoaded` is enough even when requests fail, since the page sets it in a `finally`.
 */
async function open(settings: Record<string, string>, params?: CoreNavigationParams): Promise<CoreSiteHomeIndexPage> {
  demoSite.settings = settings;
  await logIn(demoSite, 'student');
  await CoreNavigator.navigate('/site', { params });
  return vi.waitFor(() => {
    const page = app.debugElement.query(({ componentInstance }) => componentInstance instanceof CoreSiteHomeIndexPage);
    expect(page?.componentInstance).toMatchObject({ dataLoaded: true });
    return page.componentInstance as CoreSiteHomeIndexPage;
  });
}

const views = (): number => demoSite.received.filter(({ name }) => name === 'core_course_view_course').length;

test("shows its entries also when the section can't be read", async () => {
  const tell = vi.spyOn(dialogs, 'showErrorModalDefault').mockResolvedValue(null);
  const getContents = { functionName: 'core_course_get_contents' };
  demoSite.failNext('dmlreadexception', getContents);
  demoSite.failNext('dmlreadexception', getContents);
  const page = await open({ frontpageloggedin: '6,2' });
  // The entries come from the settings '6,2', in that order, so they don't need the failed
  // request. No view is counted because the page calls `logView` after reading the sections.
  expect([page.items, page.section, tell.mock.lastCall?.[1], views()]).toEqual([
    ['LIST_OF_COURSE', 'LIST_OF_CATEGORIES'],
    undefined,
    'core.course.couldnotloadsectioncontent',
    0,
  ]);

  // Drops failures that are still queued, so that they can't hit the refreshes below.
  demoSite.failures.length = 0;
  await page.doRefresh();
  await page.doRefresh();
  expect(page.section?.hasContent).toBe(true);
  // One view in spite of two refreshes, as `logView` runs once per page. The page doesn't await
  // it, so the request may come later than the refresh.
  await vi.waitFor(() => expect(views()).toBe(1));
});

test('opens the block that a link points to, also when the page is there already', async () => {
  const openModal = vi.spyOn(dialogs, 'openSideModal').mockResolvedValue(undefined);
  await open({}, { blockInstanceId: 12 });
  // The path is the same, so the page stays and gets 13 through its subscription to the params.
  await CoreNavigator.navigate('/site', { params: { blockInstanceId: 13 } });
  expect(openModal.mock.calls).toEqual(
    [12, 13].map((initialBlockInstanceId) => [
      {
        component: CoreBlockSideBlocksComponent,
        componentProps: { contextLevel: 'course', instanceId: 1, initialBlockInstanceId },
      },
    ]),
  );
});
