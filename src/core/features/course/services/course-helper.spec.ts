/*
 * Checks the functions that course pages call through CoreCourseHelper, by running them against a
 * demo site with example courses and comparing what they return, store and change in place. Before
 * each test, useCourses() supplies the site, and prefetch handlers or spies then stand in for
 * single parts. Several tests hold a CorePromisedValue back to look at the state halfway through a
 * download, and settle it afterwards. The order of the steps inside such a test therefore matters:
 * first start, then wait until the work has got going, and only then let it end.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNavigatorService } from '@/core/services/navigator';
import { playConnection } from '@/testing/demo-site';
import { ALL_SECTIONS_ID } from '../constants';
import { addPrefetchHandlers, BRIDGES, prefetchHandler, useCourses } from '../testing';
import type {
  CoreCourseModuleCompletionData,
  CoreCourseModuleData,
  CoreCourseSection,
  CoreCourseSectionWithStatus,
} from '../types';
import { CoreCourse } from './course';
import { CoreCourseHelper } from './course-helper';
import { CoreCourseModuleDelegateService, type CoreCourseModuleHandlerData } from './course-module-delegate';
import { CoreCourseModulePrefetchDelegateService } from './course-module-prefetch-delegate';
import { CoreCourseOffline } from './course-offline';

const { DOWNLOADED, DOWNLOADING, NOT_DOWNLOADABLE, NOT_DOWNLOADED, OUTDATED } = CoreConstants;
/**
 * Assigned anew before each test, so they can only be read inside a test or a callback that runs
 * during one, not while the tests are being declared.
 */
let demoSite: DemoSite, site: CoreSite, dom: CoreDomUtilsProvider;

beforeEach(async () => {
  ({ demoSite, site } = await useCourses());
  // The helper gets this same instance, which is why spies on dom take effect inside the code
  // under test.
  dom = TestBed.inject(CoreDomUtilsProvider);
});

/**
 * The given fields are spread last, so they win over the defaults, even when one of them is
 * explicitly undefined. A case below uses this to get a section without modules.
 */
const section = (more: Partial<CoreCourseSection> = {}): CoreCourseSection => ({
  id: 3,
  name: '',
  summary: '',
  visible: 1,
  modules: [],
  ...more,
});

test('knows what is on a course page, and for whom', () => {
  const hidden = section({ visible: 0 });
  const module = { visible: 1, visibleoncoursepage: 1 };
  const cases: Parameters<typeof CoreCourseHelper.isModuleStealth>[] = [
    [module],
    [module, section()],
    [module, hidden],
    [{ ...module, visibleoncoursepage: 0 }],
    [{ visible: 0 }, hidden],
  ];
  // A module is stealth when it is visible itself but the page doesn't show it: because its
  // section is hidden (third case) or because visibleoncoursepage is 0 (fourth). A module that is
  // hidden itself is not stealth, even in a hidden section (fifth).
  expect(cases.map((one) => CoreCourseHelper.isModuleStealth(...one))).toEqual([false, false, true, true, false]);
  // Only an explicit false shuts the user out. A missing uservisible counts as visible.
  expect(
    [{ uservisible: true }, {}, { uservisible: false }].map((one) => CoreCourseHelper.canUserViewModule(one)),
  ).toEqual([true, true, false]);
  // A section that the user can't see overrides what the module says of itself.
  expect(CoreCourseHelper.canUserViewModule({ uservisible: true }, section({ uservisible: false }))).toBe(false);
  const summary = 'x';
  const contents = [
    {},
    { summary },
    { availabilityinfo: 'x' },
    { summary, hiddenbynumsections: 1 },
    { summary, modules: undefined },
  ];
  // A summary or an availability text is enough, but neither hiddenbynumsections nor missing
  // modules can be made up for by a summary.
  expect(
    contents.map((more) => CoreCourseHelper.sectionHasContent(section(more as Partial<CoreCourseSection>))),
  ).toEqual([false, true, true, false, false]);
});

test('prepares sections for the screen', async () => {
  const sections = await CoreCourse.getSections(BRIDGES);
  const status = { cmid: 201, state: 1, timecompleted: 7, tracking: 1 };
  // The empty section goes first, so the first section of the course is at index 1 in the result.
  // The completion states are keyed by module id.
  const result = await CoreCourseHelper.addHandlerDataForModules(
    [section(), ...sections],
    BRIDGES,
    { 201: status },
    undefined,
    true,
  );
  expect([result.hasContent, result.sections[0].hasContent, result.sections[1].hasContent]).toEqual([
    true,
    false,
    true,
  ]);
  // The given state is merged into the module's own data, and courseId and overrideby are filled
  // in although the state has neither.
  expect(result.sections[1].modules[0]).toMatchObject({
    handlerData: { title: 'Announcements' },
    isStealth: false,
    completiondata: { ...status, courseId: BRIDGES, overrideby: 0 },
  });
  expect(result.sections.at(-1)?.modules[0].isStealth).toBe(true);
});

test('a list does not wait for an activity whose handler takes long', async () => {
  const answer = new CorePromisedValue<CoreCourseModuleHandlerData>();
  const delegate = TestBed.inject(CoreCourseModuleDelegateService);
  // Module 203 gets the promise that is still open, so its handler data stay pending until the
  // test resolves it. The others are answered immediately.
  vi.spyOn(delegate, 'getModuleDataFor').mockImplementation(async (_, { id }) =>
    id === 203 ? answer : { title: 'At once' },
  );
  const {
    sections: [{ modules }],
  } = await CoreCourseHelper.addHandlerDataForModules(await CoreCourse.getSections(BRIDGES), BRIDGES);
  // A function rather than a value, because the title has to be read again after the handler has
  // answered.
  const title = (): string | undefined => modules[2].handlerData?.title;
  // The call has returned although 203 is still pending. Until then its title is a provisional
  // one.
  expect([modules[0].handlerData?.title, title()]).toEqual(['At once', 'Course guide']);
  // the storage page uses these data before the handler has answered
  expect(modules[2].handlerData?.showDownloadButton).not.toBe(false);
  answer.resolve({ title: 'Course guide, 2 pages' });
  // The late answer is put into the module that the caller already holds, but some time after the
  // promise resolves, hence the waiting.
  await vi.waitFor(() => expect(title()).toBe('Course guide, 2 pages'));
});

test('downloads a course once, whatever becomes of its sections', async () => {
  const answer = new CorePromisedValue<void>();
  // The page in section 21 fails immediately, while the other one hangs until the answer comes.
  // This keeps the course download open long enough to look at it. The status stored at the end is
  // what makes the second page count as downloaded.
  const prefetch = vi.fn(async ({ section: id }: CoreCourseModuleData) => {
    if (id === 21) throw new Error('The page is broken');
    await answer;
    await CoreFilepool.storePackageStatus(site.getId(), DOWNLOADED, 'mod_page', 221);
  });
  await addPrefetchHandlers(site, prefetchHandler('page', { prefetch }));
  // Must be the first entry: the download takes sections[0] for the status of the whole course if
  // it has this id, and would otherwise create an object that the test can't see.
  const all = CoreCourseHelper.createAllSectionsSection();
  const real = await CoreCourse.getSections(BRIDGES);
  const sections: CoreCourseSectionWithStatus[] = [all, ...real.slice(0, 3)];
  const option = { name: 'Grades', priority: 0, data: { title: '', page: '' }, prefetch: vi.fn(async () => undefined) };
  const start = (): Promise<void> => CoreCourseHelper.prefetchCourse({ id: BRIDGES }, sections, [option], []);

  const download = start();
  // The promise is registered before prefetchCourse returns, so a second start without any waiting
  // in between already finds it and gets the very same object.
  expect(CoreCourseHelper.getCourseDownloadPromise(BRIDGES)).toBe(download);
  expect(start()).toBe(download);
  // Both pages have been started by now. One has failed, yet the course remains DOWNLOADING
  // because the other is still running.
  await vi.waitFor(() => expect(prefetch).toHaveBeenCalledTimes(2));
  expect(await CoreCourse.getCourseStatus(BRIDGES)).toBe(DOWNLOADING);
  expect((await CoreCourseHelper.calculateSectionStatus(sections[3], BRIDGES)).section).toMatchObject({
    downloadStatus: DOWNLOADING,
    isDownloading: true,
    total: 1,
  });
  answer.resolve();
  // The error of the first page comes out only after the second has ended.
  await expect(download).rejects.toThrow('The page is broken');

  // After a failure the course goes back to its previous status, and its entry among the running
  // downloads is gone, so it can be started again.
  expect([await CoreCourse.getCourseStatus(BRIDGES), CoreCourseHelper.getCourseDownloadPromise(BRIDGES)]).toEqual([
    NOT_DOWNLOADED,
    undefined,
  ]);
  expect(sections.map(({ isDownloading, downloadStatus }) => [isDownloading, downloadStatus])).toEqual([
    [false, undefined],
    [false, NOT_DOWNLOADABLE],
    [false, NOT_DOWNLOADED],
    [false, DOWNLOADED],
  ]);
  // The second start joined the first, so the option was not downloaded twice.
  expect(option.prefetch).toHaveBeenCalledOnce();

  // Now the handler succeeds but stores no package status. The course becomes DOWNLOADED, as
  // nothing was rejected, while the status worked out from the modules stays NOT_DOWNLOADED
  // because of the page in section 21.
  prefetch.mockResolvedValue(undefined);
  await start();
  expect([await CoreCourse.getCourseStatus(BRIDGES), sections[0].downloadStatus]).toEqual([DOWNLOADED, NOT_DOWNLOADED]);
  expect((await CoreCourseHelper.calculateSectionsStatus(sections, BRIDGES))[0]).toMatchObject({
    id: ALL_SECTIONS_ID,
    isCalculating: false,
    downloadStatus: NOT_DOWNLOADED,
  });
});

test('frees the space of a course without a connection, whatever was never downloaded', async () => {
  const removeFiles = vi.fn(async () => undefined);
  // The rejecting scorm handler must neither stop the removal of the pages nor keep the course
  // from being reset.
  await addPrefetchHandlers(
    site,
    prefetchHandler('page', { removeFiles }),
    prefetchHandler('scorm', { removeFiles: () => Promise.reject(new Error('Offline')) }),
  );
  // Read while there is still a connection, so that the sections are known on the device when the
  // files are deleted.
  await CoreCourse.getSections(BRIDGES, false, true);
  await CoreCourse.setCourseStatus(BRIDGES, DOWNLOADED);
  playConnection('none');
  await CoreCourseHelper.deleteCourseFiles(BRIDGES);
  expect([removeFiles.mock.calls.length, await CoreCourse.getCourseStatus(BRIDGES)]).toEqual([2, NOT_DOWNLOADED]);
});

test('waits for a section that is already on its way', async () => {
  const answer = new CorePromisedValue<void>();
  const prefetch = vi.fn(async () => answer);
  await addPrefetchHandlers(site, prefetchHandler('page', { prefetch }));
  const started = vi.spyOn(TestBed.inject(CoreCourseModulePrefetchDelegateService), 'prefetchModules');
  const pages: CoreCourseSectionWithStatus = (await CoreCourse.getSections(BRIDGES))[1];
  const downloads: Promise<void>[] = [];
  // The second call starts only after the first has reached prefetchModules. Without this wait the
  // two could overlap earlier, and the test would not show that a running download is joined.
  for (const count of [1, 2]) {
    downloads.push(CoreCourseHelper.prefetchSection(pages, BRIDGES));
    await vi.waitFor(() => expect(started).toHaveBeenCalledTimes(count));
  }
  // Attached before the rejection, so that neither download is ever rejected without a handler.
  const outcomes = Promise.allSettled(downloads);
  await vi.waitFor(() => expect(prefetch).toHaveBeenCalled());
  answer.reject(new Error('The page is broken'));
  // Both callers learn of the failure, though the page was downloaded only once.
  expect([(await outcomes).map(({ status }) => status), prefetch.mock.calls.length]).toEqual([
    ['rejected', 'rejected'],
    1,
  ]);
});

test('asks before a download whose size is not known', async () => {
  const confirm = vi.spyOn(dom, 'confirmDownloadSize').mockResolvedValue(undefined);
  await addPrefetchHandlers(
    site,
    prefetchHandler('page', { getDownloadSize: async () => ({ size: 500, total: true }) }),
  );
  const sections = await CoreCourse.getSections(BRIDGES);
  // Returns the size that the dialog was last given. As only the last call is looked at, the
  // questions below have to be awaited one after the other.
  const ask = async (...args: Parameters<typeof CoreCourseHelper.confirmDownloadSizeSection>): Promise<unknown> => {
    await CoreCourseHelper.confirmDownloadSizeSection(...args);
    return confirm.mock.lastCall?.[0];
  };
  // The sizes add up, 500 + 500 = 1000, but a single section with an incomplete size makes the
  // whole sum incomplete, so total is false.
  expect([
    await ask(BRIDGES, sections[1]),
    await ask(BRIDGES, sections[2]),
    await ask(BRIDGES, undefined, sections),
  ]).toEqual([
    { size: 500, total: true },
    { size: 500, total: false },
    { size: 1000, total: false },
  ]);
  await expect(ask(BRIDGES)).rejects.toThrow('Either section or list of sections needs to be supplied.');
});

test('gives a button its old look back when the user declines', async () => {
  const info = CoreCourseHelper.getCoursePrefetchStatusInfo(DOWNLOADED);
  // A copy is needed because info is changed in place.
  const before = { ...info };
  const looks: string[] = [];
  // Notes the text of the button at the moment the user is asked, then declines.
  vi.spyOn(dom, 'confirmDownloadSize').mockImplementation(() => {
    looks.push(info.statusTranslatable);
    return Promise.reject(new CoreCanceledError(''));
  });
  await expect(CoreCourseHelper.confirmAndPrefetchCourse(info, { id: BRIDGES })).rejects.toBeInstanceOf(
    CoreCanceledError,
  );
  // The button showed the download while the question was open, and afterwards has its old values
  // again. Only downloadSucceeded is new.
  expect([info, looks]).toEqual([{ ...before, downloadSucceeded: false }, ['core.downloading']]);
});

test('knows the icons of downloads', async () => {
  const { ICON_DOWNLOADED, ICON_DOWNLOADING, ICON_NOT_DOWNLOADED, ICON_OUTDATED } = CoreConstants;
  const statuses = [NOT_DOWNLOADED, DOWNLOADING, DOWNLOADED, OUTDATED, NOT_DOWNLOADABLE];
  // Without the second argument, a finished download gets the same icon as an outdated one.
  expect(statuses.map((status) => CoreCourseHelper.getPrefetchStatusIcon(status))).toEqual([
    ICON_NOT_DOWNLOADED,
    ICON_DOWNLOADING,
    ICON_OUTDATED,
    ICON_OUTDATED,
    ICON_DOWNLOADING,
  ]);
  expect(CoreCourseHelper.getPrefetchStatusIcon(DOWNLOADED, true)).toBe(ICON_DOWNLOADED);

  const info = CoreCourseHelper.getCoursesPrefetchStatusInfo(DOWNLOADING);
  // Without courses there is no status to show, so the icon is empty.
  expect(await CoreCourseHelper.initPrefetchCoursesIcons([], info)).toMatchObject({ icon: '' });
  await CoreCourse.setCourseStatus(3, DOWNLOADING);
  await CoreCourse.setCourseStatus(2, DOWNLOADED);
  // One course on its way is enough for loading to be true, even though the icon is not the one
  // for downloading.
  expect(await CoreCourseHelper.initPrefetchCoursesIcons([{ id: 2 }, { id: 3 }], info)).toMatchObject({
    icon: ICON_NOT_DOWNLOADED,
    loading: true,
  });
});

// The limit is 7 days: 7 * 24 * 3600 = 604800 seconds. One second less still gives a relative
// time, and from the limit on a date is shown.
test.each([
  [604799, /days ago/],
  [604800, /^\d+\/\d+\/\d{4}$/],
])('tells the time of a download %i s ago', async (age, expected) => {
  const now = vi.spyOn(Date, 'now').mockReturnValue(1e12);
  await CoreFilepool.storePackageStatus(site.getId(), DOWNLOADING, 'mod_page', 5);
  // A download that hasn't finished has no time yet, which is told by 0.
  expect((await CoreCourseHelper.getModulePackageLastDownloaded({ id: 5 }, 'mod_page')).downloadTime).toBe(0);
  await CoreFilepool.storePackageStatus(site.getId(), DOWNLOADED, 'mod_page', 5);
  // The clock is in milliseconds and the age in seconds. The download time is in seconds too, so
  // 1e12 becomes 1e9.
  now.mockReturnValue(1e12 + age * 1000);
  expect(await CoreCourseHelper.getModulePackageLastDownloaded({ id: 5 }, 'mod_page')).toMatchObject({
    downloadTime: 1e9,
    downloadTimeReadable: expect.stringMatching(expected) as string,
  });
});

test('lays changes made offline over activities, unless the site is newer', async () => {
  // The offline change is made at 36000500 ms. The site's time is in seconds: 36001 becomes
  // 36001000, which is newer, so the site's state stays. 36000 becomes 36000000, which is older,
  // so the change is applied.
  vi.spyOn(Date, 'now').mockReturnValue(36000500);
  await CoreCourseOffline.markCompletedManually(7, true, 5);
  const states = await Promise.all(
    [36001, 36000].map(async (timecompleted) => {
      const module = { id: 7, completiondata: { state: 0, timecompleted } } as CoreCourseModuleData;
      await CoreCourseHelper.loadOfflineCompletion(5, [section({ modules: [module] })]);
      return [module.completiondata?.state, module.completiondata?.offline];
    }),
  );
  expect(states).toEqual([
    [0, undefined],
    [1, true],
  ]);
});

test('marks an activity as done at once, and takes that back if the site refuses', async () => {
  const error = vi.spyOn(dom, 'showErrorModalDefault').mockResolvedValue(null);
  const loading = vi.spyOn(dom, 'showModalLoading');
  const completion: CoreCourseModuleCompletionData = {
    state: 0,
    timecompleted: 0,
    tracking: 1,
    cmid: 212,
    courseId: BRIDGES,
  };
  // Not awaited yet, because the new state has to be in the data before the caller gets the
  // result.
  const change = CoreCourseHelper.changeManualCompletion(completion);
  await vi.waitFor(() => expect(completion.state).toBe(1));
  expect([await change, completion.offline]).toEqual([{ status: true, warnings: [] }, undefined]);

  // From now on the site refuses. The state goes from 1 to 0 and then back to 1, and the call
  // resolves after showing the error instead of rejecting.
  demoSite.module(212).module.refusesCompletion = true;
  await CoreCourseHelper.changeManualCompletion(completion);
  expect([completion.state, error.mock.lastCall?.[1]]).toEqual([1, 'core.errorchangecompletion']);

  loading.mockClear();
  // Only activities with manual tracking can be changed this way. Others are left alone before any
  // loading message appears.
  await CoreCourseHelper.changeManualCompletion({ ...completion, tracking: 2 });
  expect(loading).not.toHaveBeenCalled();
});

test('opens an activity by its id, in whatever way it can', async () => {
  const navigated: unknown[][] = [];
  // Records the arguments and answers true, since push returns the new length, which is at least
  // 1.
  vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockImplementation(
    async (...call) => !!navigated.push(call),
  );
  const invalidateContent = vi.fn();
  await addPrefetchHandlers(site, prefetchHandler('escaperoom', { invalidateContent }));
  await CoreCourseHelper.navigateToModule(246, { modNavOptions: { params: { room: 2 } }, isNews: true });
  // The caller's own params are kept, and the module is added beside them.
  expect(navigated).toMatchObject([
    ['course/2/246/module-preview', { params: { room: 2, module: { name: 'Locked in the toll house' } } }],
  ]);

  const error = vi.spyOn(dom, 'showErrorModalDefault').mockResolvedValue(null);
  await CoreCourseHelper.navigateToModuleByInstance(1246, 'escaperoom');
  await vi.waitFor(() => expect(navigated.length).toBe(2));
  expect(invalidateContent.mock.calls).toEqual([[246, BRIDGES]]); // only what a notification tells of has changed
  // An instance that doesn't exist leads to an error message and no further navigation, but not to
  // a rejection.
  await CoreCourseHelper.navigateToModuleByInstance(1, 'escaperoom');
  expect([navigated.length, error.mock.lastCall?.[1]]).toEqual([2, 'core.course.errorgetmodule']);
});

test('knows whether the user gets into a course, also when the site or the device is offline', async () => {
  const ask = () => Promise.all([BRIDGES, 4, 1002].map((id) => CoreCourseHelper.userHasAccessToCourse(id)));
  // This first round also leaves the sections of the two open courses on the device, which the
  // later steps depend on.
  expect(await ask()).toEqual([true, true, false]);
  // Longer than the 3000 ms that the helper waits, so the stored sections decide.
  demoSite.delay = 10_000;
  expect(await CoreCourseHelper.userHasAccessToCourse(BRIDGES)).toBe(true);
  demoSite.delay = 0;
  demoSite.offline = true;
  // A site that can't be reached has not refused anyone, so the stored sections count again.
  // Nothing was stored for 1002, and it stays closed.
  expect(await ask()).toEqual([true, true, false]);
  playConnection('none');
  expect(await ask()).toEqual([true, true, false]);
  // this course was never read, so the device doesn't know
  expect(await CoreCourseHelper.userHasAccessToCourse(3)).toBe(false);
});

test('finds out whether a course has a block', async () => {
  const cases: [number, string][] = [
    [BRIDGES, 'html'],
    [BRIDGES, 'none'],
    [1002, 'html'],
  ];
  // The last course is one that the user can't enter. The answer is then false rather than an
  // error.
  expect(await Promise.all(cases.map(([id, name]) => CoreCourseHelper.hasABlockNamed(id, name)))).toEqual([
    true,
    false,
    false,
  ]);
});
