/*
 * Opens the page of the user's courses at its route on a demo site, and checks what it draws and
 * which requests it sends. Tests that need a different site change it before open(), because the
 * page reads the version and the blocks during its first load. open() hands back the page object,
 * while find() looks into its DOM, which can lag behind and is therefore polled with vi.waitFor.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../../demo-site/site';
import { AddonBlockMyOverviewHandler } from '@/addons/block/myoverview/services/block-handler';
import { CoreBlockDelegate, CoreBlockDelegateService } from '@/core/features/block/services/block-delegate';
import { COURSE_SCHEMAS } from '@/core/features/course/services/database';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreNavigator } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreCoursesDashboardProvider } from '../../services/dashboard';
import { CoreCoursesMyPage } from './my';

let demoSite: DemoSite, app: ComponentFixture<unknown>;

beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [...COURSE_SCHEMAS, USER_SITE_SCHEMA] });
  app = usePages([
    { path: 'courses', loadChildren: async () => (await import('../../courses-lazy.module')).CoreCoursesLazyModule },
  ]);
  await initializeDatabases();
  CoreBlockDelegate.registerHandler(AddonBlockMyOverviewHandler);
});

async function open(): Promise<CoreCoursesMyPage> {
  await logIn(demoSite, 'student');
  await CoreNavigator.navigate('/courses/my');
  // query() gives null until the lazy module is loaded and the page is created. The failing expect
  // makes waitFor try again.
  const page = await vi.waitFor(() => {
    const found = app.debugElement.query(({ componentInstance }) => componentInstance instanceof CoreCoursesMyPage);
    expect(found).toBeTruthy();
    return found.componentInstance as CoreCoursesMyPage;
  });
  // Ends when loadContent() has chosen a block, which may be before that block is drawn.
  await page.ready();
  return page;
}

const find = (selector: string): Element | null =>
  (app.nativeElement as HTMLElement).querySelector(`page-core-courses-my ${selector}`);

test('shows the overview of the site, and downloads all courses in it', async () => {
  const page = await open();
  await vi.waitFor(() => expect(find('.core-courses-my-title ion-button')).toBeTruthy());
  // The first load and both refreshes each end in logView(). CoreTime.once lets one of the three
  // through, so the site receives a single 'my'.
  await page.refresh();
  await page.refresh();
  await vi.waitFor(() => expect(page.myOverviewBlock?.filteredCourses.length).toBeGreaterThan(0));
  expect(
    demoSite.received.filter(({ name }) => name === 'core_my_view_page').map(({ params }) => params['page']),
  ).toEqual(['my']);
});

// Neither row has an overview among its blocks. From 4.0 on, getPageName() gives a name, so
// loadedBlock stays undefined and the side blocks count. Before that it gives undefined, so the
// page makes up an overview block and hasSideBlocks is false, although hasSupportedBlock is mocked
// as true.
test.each([
  ['2023100900', 'core-empty-box', true],
  ['2020061500', 'core-courses-course-list-item', false],
])('on a site of version %s without that block, there is %s', async (version, shown, hasSideBlocks) => {
  demoSite.version = version;
  vi.spyOn(TestBed.inject(CoreBlockDelegateService), 'hasSupportedBlock').mockReturnValue(true);
  vi.spyOn(TestBed.inject(CoreCoursesDashboardProvider), 'getDashboardBlocksObservable').mockReturnValue(
    of({ mainBlocks: [], sideBlocks: [{ name: 'html' }] }) as never,
  );
  const page = await open();
  await vi.waitFor(() => expect(find(shown)).toBeTruthy());
  expect(page.hasSideBlocks).toBe(hasSideBlocks);
});

test('pulling reads the courses again, also on a site that does not tell its blocks', async () => {
  demoSite.missingFunctions.add('core_block_get_dashboard_blocks');
  const page = await open();
  await vi.waitFor(() => expect(find('core-courses-course-list-item')).toBeTruthy());
  // Drops the requests of the first load, which would satisfy the check below. The refresh sends
  // new ones because createOverviewBlock() returns a new object.
  demoSite.received.length = 0;
  await page.refresh();
  await vi.waitFor(() => expect(demoSite.received.map(({ name }) => name)).toContain('core_enrol_get_users_courses'));
});
