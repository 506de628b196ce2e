/*
 * Exercises the base class of activities through a minimal component and page, on a demo site with
 * a logged-in student. Before each test, the site, the routes and the databases are set up, and
 * the first "page" activity of the course is put into the shared `module`. Tests of the component
 * alone build it with `create`, which starts the first load at once, while the last test navigates
 * to the page. The component's `fetchContent`, `logActivity` and `sync` are mocks, so that the
 * tests can count calls and play failures.
 */
import { Component } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CoreConstants } from '@/core/constants';
import { CoreAnalyticsService } from '@/core/services/analytics';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreNavigator, CoreNavigatorService } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, playConnection, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { CoreCourseActivityComponentsModule } from '../components/activity-components.module';
import { CoreCourseProvider } from '../services/course';
import { COURSE_SCHEMAS } from '../services/database';
import { addPrefetchHandlers, BRIDGES, modulesOf, prefetchHandler } from '../testing';
import type { CoreCourseModuleData } from '../types';
import { CoreCourseModuleMainActivityComponent } from './main-activity-component';
import { activityPageTemplate, CoreCourseModuleMainActivityPage } from './main-activity-page';
import type { CoreCourseAnalyticsOptions } from './main-resource-component';

const SYNCED = 'test_activity_synced';

@Component({
  selector: 'test-activity-index',
  template: '<core-course-activity-frame [activity]="this">Content</core-course-activity-frame>',
  imports: [CoreCourseActivityComponentsModule],
})
class TestActivityComponent extends CoreCourseModuleMainActivityComponent {
  override component = 'mod_page';
  protected override pluginName = 'page';
  protected override syncEventName = SYNCED;
  /**
   * Each instance gets its own mocks, so counts start at zero with each component. The emitted
   * name differs from that in the activity's record, which lets the last test tell the two
   * headings apart.
   */
  override fetchContent = vi.fn(async () => {
    // a real call to the site also ends later
    await Promise.resolve();
    this.dataRetrieved.emit({ name: 'As the site calls it' });
  });
  override logActivity = vi.fn(async () => undefined);
  override sync = vi.fn(async () => ({ updated: true, warnings: ['First', 'Second'] }));
  /**
   * Reads `this.module` at the time of the event, as the input isn't set yet when the field is
   * created.
   */
  override isRefreshSyncNeeded = ({ id }: { id: number }): boolean => id === this.module.id;

  // These make protected members available to the tests.
  load = (): Promise<void> => this.loadContent();
  download = (refresh = false): Promise<object> => this.downloadResourceIfNeeded(refresh);
  send = (showErrors?: boolean): Promise<boolean> => this.syncActivity(showErrors);
  log = (...params: Parameters<CoreCourseModuleMainActivityComponent['analyticsLogEvent']>): Promise<void> =>
    this.analyticsLogEvent(...params);

  /**
   * The base class goes first, because it sets `showCompletion`, which a load reads when it has to
   * refresh.
   */
  override ngOnInit(): void {
    super.ngOnInit();
    void this.load();
  }
}

@Component({
  template: activityPageTemplate('test-activity-index'),
  imports: [CoreCourseActivityComponentsModule, TestActivityComponent],
})
class TestActivityPage extends CoreCourseModuleMainActivityPage {}

let app: ComponentFixture<unknown>, dom: CoreDomUtilsProvider, module: CoreCourseModuleData;

beforeEach(async () => {
  const demoSite = await useDemoSite({ schemas: COURSE_SCHEMAS });
  app = usePages([{ path: 'page/:courseId/:cmId', component: TestActivityPage }]);
  await initializeDatabases();
  await logIn(demoSite, 'student');
  dom = TestBed.inject(CoreDomUtilsProvider);
  [module] = await modulesOf(BRIDGES, 'page');
});
afterEach(() => {
  // One test switches to fake timers, which would otherwise stay on for the tests after it.
  vi.useRealTimers();
});

function create(setUp?: (activity: TestActivityComponent) => void) {
  const fixture = TestBed.createComponent(TestActivityComponent);
  const activity = fixture.componentInstance;
  // Has to run before `detectChanges`, which calls `ngOnInit` and so the first `fetchContent`. A
  // mock changed later would miss that call.
  setUp?.(activity);
  fixture.componentRef.setInput('module', module);
  fixture.detectChanges();
  return { fixture, activity };
}

test('reads an activity once more when what is stored does not know it, and counts only the first view', async () => {
  const showError = vi.spyOn(dom, 'showErrorModalDefault').mockResolvedValue(null);
  const error = new Error(Translate.instant('core.course.modulenotfound'));
  // The message alone marks the error as "not found". The first load therefore refreshes and tries
  // again with `refresh` set to true, and that flag prevents a third try. Only the second failure
  // is shown.
  const { activity } = create(({ fetchContent }) => fetchContent.mockRejectedValue(error));
  await vi.waitFor(() => expect(activity.showLoading).toBe(false));
  expect([activity.fetchContent.mock.calls, showError.mock.calls]).toEqual([
    [
      [false, false, false],
      [true, false, false],
    ],
    [[error, 'core.course.errorgetmodule', true]],
  ]);

  // Both loads succeed, but `finishSuccessfulFetch` runs once per component, so the view is logged
  // once. The failed loads before have not used it up.
  activity.fetchContent.mockResolvedValue();
  await activity.load();
  await activity.load();
  await vi.waitFor(() => expect(activity.logActivity).toHaveBeenCalledOnce());
});

test.each([
  ['3.11', 1],
  ['3.10', 0],
])('on site %s, reads an activity %i times after the last change of its completion', async (version, times) => {
  // Compares numerically, as plain text order would put "3.9" after "3.11". For the base class's
  // check against "3.11", site 3.11 gives 0 and passes, while 3.10 gives a negative number, which
  // turns completion off.
  vi.spyOn(CoreSites.getRequiredCurrentSite(), 'isVersionGreaterEqualThan').mockImplementation(
    (since) => version.localeCompare(String(since), undefined, { numeric: true }) >= 0,
  );
  const getModule = vi.spyOn(TestBed.inject(CoreCourseProvider), 'getModule').mockResolvedValue({ ...module });
  const { activity } = create();
  vi.useFakeTimers();
  // The change at 3000 ms restarts the wait. Nothing is read at 12999 ms, and the read comes at
  // 13000 ms, which is 10000 ms after the last change.
  activity.onCompletionChange();
  vi.advanceTimersByTime(3000);
  activity.onCompletionChange();
  vi.advanceTimersByTime(9999);
  expect(getModule).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  // No waiting is needed, since `fetchModule` calls `getModule` before its first `await`.
  expect(getModule).toHaveBeenCalledTimes(times);
});

test('tells the course when an activity was completed meanwhile', async () => {
  const viewed = vi.fn();
  // Turns state 0 into 1 and 1 into 0, so that `fetchModule` finds a difference.
  const completion = { ...module.completiondata!, state: 1 - module.completiondata!.state };
  const getModule = vi
    .spyOn(TestBed.inject(CoreCourseProvider), 'getModule')
    .mockResolvedValue({ ...module, completiondata: completion });
  const { fixture, activity } = create();
  // The component ignores the id of another activity. Otherwise, `getModule` would be called more
  // than twice below.
  CoreEvents.trigger(CoreEvents.COMPLETION_MODULE_VIEWED, { courseId: BRIDGES, cmId: 999 });
  CoreEvents.on(CoreEvents.COMPLETION_MODULE_VIEWED, viewed);
  // This event makes the component read the activity, and the changed state makes it trigger the
  // same event again. The second read finds the state it already has, which ends the chain after
  // two events and two reads.
  CoreEvents.trigger(CoreEvents.COMPLETION_MODULE_VIEWED, { courseId: BRIDGES, cmId: module.id });
  // the first view was logged by the page, and the second one by the activity
  await vi.waitFor(() => expect(viewed).toHaveBeenCalledTimes(2));
  await vi.waitFor(() => expect(getModule).toHaveBeenCalledTimes(2));
  expect(activity.module.completiondata).toBe(completion);
  fixture.destroy();
  CoreEvents.trigger(CoreEvents.COMPLETION_MODULE_VIEWED, { courseId: BRIDGES, cmId: module.id });
  await fixture.whenStable();
  // The test's own listener hears the third event, but the destroyed component has removed its
  // observer and reads nothing.
  expect([viewed.mock.calls.length, getModule.mock.calls.length]).toEqual([3, 2]);
});

test('shows the warnings of a sync, and reads again what was sent in the background', async () => {
  const showAlert = vi.spyOn(dom, 'showAlertWithOptions').mockResolvedValue(undefined as never);
  const showError = vi.spyOn(dom, 'showErrorModalDefault').mockResolvedValue(null);
  const { activity } = create();
  expect(await activity.send()).toBe(true);
  await vi.waitFor(() => expect(showAlert.mock.calls).toMatchObject([[{ message: '<p>First</p><p>Second</p>' }]]));
  activity.sync.mockRejectedValue(new Error('No'));
  // The entries are evaluated in order, so the 0 is counted between the two failed syncs: the
  // first stays silent, and the second shows its error because it was asked to.
  expect([
    await activity.send(),
    showError.mock.calls.length,
    await activity.send(true),
    showError.mock.lastCall?.[1],
  ]).toEqual([false, 0, false, 'core.errorsync']);

  // Forgets the calls made so far, so that the list below holds just the reload after the event.
  // That reload refreshes without syncing again.
  activity.fetchContent.mockClear();
  CoreEvents.trigger(SYNCED, { id: 999 }, CoreSites.getCurrentSiteId());
  CoreEvents.trigger(SYNCED, { id: module.id }, CoreSites.getCurrentSiteId());
  await vi.waitFor(() => expect(activity.fetchContent.mock.calls).toEqual([[true, false, false]]));
});

test('shows a resource without a connection as long as its contents are known', async () => {
  const download = vi.fn(async () => undefined);
  const { DOWNLOADED, NOT_DOWNLOADED } = CoreConstants;
  await addPrefetchHandlers(CoreSites.getRequiredCurrentSite(), prefetchHandler('page', { download }));
  const { fixture, activity } = create();
  // Set on the same object that the component has as its input, so both see the contents.
  const contents = (module.contents = [{ filename: 'index.html' }] as CoreCourseModuleData['contents']);
  playConnection('none');
  const error = new Error('Offline');
  download.mockRejectedValueOnce(error);
  // A failed download is returned instead of thrown as long as the record has contents, here one
  // file.
  expect([await activity.download(true), module.contents, activity.isPrefetched()]).toEqual([
    { failed: true, error },
    contents,
    false,
  ]);
  activity.warning = 'Some files are <b>missing</b>.';
  await vi.waitFor(() => {
    fixture.detectChanges();
    // Finding the word inside a `b` element proves that the warning is rendered as HTML and not
    // shown as plain text.
    expect((fixture.nativeElement as HTMLElement).querySelector('.core-warning-card b')?.textContent).toBe('missing');
  });

  const siteId = CoreSites.getCurrentSiteId();
  CoreEvents.trigger(
    CoreEvents.PACKAGE_STATUS_CHANGED,
    { component: 'mod_page', componentId: 999, status: DOWNLOADED },
    siteId,
  );
  expect(activity.currentStatus).toBe(NOT_DOWNLOADED);
  CoreEvents.trigger(
    CoreEvents.PACKAGE_STATUS_CHANGED,
    { component: 'mod_page', componentId: module.id, status: DOWNLOADED },
    siteId,
  );
  // The status is now "downloaded", so the handler isn't called again and its count stays at 1.
  expect([await activity.download(), download.mock.calls.length]).toEqual([{ failed: false }, 1]);

  // With neither contents on the record nor a way to load them, there is nothing to show, and the
  // error reaches the caller.
  delete module.contents;
  vi.spyOn(TestBed.inject(CoreCourseProvider), 'loadModuleContents').mockRejectedValue(error);
  await expect(activity.download()).rejects.toBe(error);
});

// Without a `url`, the address is built from the plugin name and the module id, plus any `data`. A
// given `url` is kept as it is.
test.each<[CoreCourseAnalyticsOptions | undefined, string | undefined]>([
  [undefined, '/mod/page/view.php?id=211'],
  [{ data: { chapter: 3 } }, '/mod/page/view.php?id=211&chapter=3'],
  [{ url: '/mine' }, '/mine'],
  [{ sendUrl: false }, undefined],
])('the statistics learn of a view with %j', async (options, url) => {
  const logEvent = vi.spyOn(TestBed.inject(CoreAnalyticsService), 'logEvent');
  await create().activity.log('mod_page_view_page', options);
  expect(logEvent).toHaveBeenCalledWith(
    expect.objectContaining({
      name: module.name,
      url,
      data: { id: module.instance, category: 'page', ...options?.data },
    }),
  );
});

test.each([
  ['from its course', true],
  ['by its address alone', false],
])('an activity opened %s', async (_, isKnown) => {
  const showError = vi.spyOn(dom, 'showErrorModal').mockResolvedValue(null);
  const back = vi.spyOn(TestBed.inject(CoreNavigatorService), 'back').mockResolvedValue();
  const element = app.nativeElement as HTMLElement;
  // A course passes the record along with the navigation. Without it, the page has just the two
  // ids from the address.
  await CoreNavigator.navigate(`/page/${BRIDGES}/${module.id}`, { params: isKnown ? { module } : {} });
  await vi.waitFor(() =>
    expect(element.querySelector('ion-toolbar h1')?.textContent).toContain('As the site calls it'),
  );
  expect(element.querySelector('ion-item[collapsible] h1')?.textContent).toContain(module.name);

  await CoreNavigator.navigate(`/page/${BRIDGES}/7`); // there is no activity with this id
  await vi.waitFor(() => expect([showError.mock.calls.length, back.mock.calls.length]).toEqual([1, 1]));
});
