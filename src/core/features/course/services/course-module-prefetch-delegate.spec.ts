/*
 * Checks how the state of a download is worked out, remembered and dropped, and how downloads
 * start, are shared, fail and are removed. Each test registers handlers from `prefetchHandler` for
 * the types it needs, with spies or pending promises where it must count calls or hold work back.
 * States are mostly put straight into the store with `setStatus` or `download` and then asked for
 * through the delegate. What an answer has cost is read from the spies, from the database calls
 * and from `demoSite.received`. Where time matters, `Date.now` is fixed, as a change on the site
 * counts only in relation to the time of the download.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { logIn, playConnection } from '@/testing/demo-site';
import { addPrefetchHandlers, BRIDGES, modulesOf, prefetchHandler, useCourses } from '../testing';
import type { CoreCourseModuleData } from '../types';
import { CoreCourse } from './course';
import { CoreCourseModulePrefetchDelegate } from './course-module-prefetch-delegate';

const { DOWNLOADED, DOWNLOADING, NOT_DOWNLOADABLE, NOT_DOWNLOADED, OUTDATED } = CoreConstants;
const MOUNTAINS = 3;
const HANDBOOK = 6;
const CHECK = 'core_course_check_updates';
/**
 * Set again before each test. The helpers below read these when they are called, so they work on
 * the site of the running test.
 */
let demoSite: DemoSite, site: CoreSite;

beforeEach(async () => {
  ({ demoSite, site } = await useCourses());
});

/**
 * The component and the id must be the ones under which the delegate looks, here `mod_page` for a
 * page. The default for `siteId` is evaluated at each call.
 */
const setStatus = (module: CoreCourseModuleData, status: string, siteId = site.getId()): Promise<void> =>
  CoreFilepool.storePackageStatus(siteId, status, `mod_${module.modname}`, module.id);

/** Stores the activities as downloaded or not, with a download time in seconds. */
async function download(modules: CoreCourseModuleData[], time: number): Promise<void> {
  // The clock gives milliseconds, so a time of 1000 becomes 1000000. It stays fixed until both
  // rounds are stored, and all activities are DOWNLOADING before the first becomes DOWNLOADED.
  const now = vi.spyOn(Date, 'now').mockReturnValue(time * 1000);
  for (const status of [DOWNLOADING, DOWNLOADED]) await Promise.all(modules.map((module) => setStatus(module, status)));
  now.mockRestore();
  CoreCourseModulePrefetchDelegate.clearStatusCache(); // after a start of the app, nothing is in this cache
}

/**
 * One inner list for each request that asks for changes, in the order of arrival. The ids are sent
 * as strings and become numbers here, so that they can be compared with those of the activities.
 */
const checked = (): number[][] =>
  demoSite.received
    .filter(({ name }) => name === CHECK)
    .map(({ params }) => (params['tocheck'] as { id: string }[]).map(({ id }) => Number(id)));
const statusOf = (module: CoreCourseModuleData, refresh?: boolean): Promise<string> =>
  CoreCourseModulePrefetchDelegate.getModuleStatus(module, module.course, undefined, refresh, module.section);

test('knows the state of a large course after a handful of queries', async () => {
  const types = ['page', 'resource', 'quiz', 'url', 'forum', 'assign', 'folder', 'book', 'choice'];
  await addPrefetchHandlers(site, ...types.map((type) => prefetchHandler(type)));
  demoSite.courses.find(({ id }) => id === HANDBOOK)!.students.push('student');
  const modules = CoreCourse.getSectionsModules(await CoreCourse.getSections(HANDBOOK, false, true));
  // The spy starts after the sections have been read, and the list of requests is emptied below
  // for the same reason: only the work for the states is to be counted.
  const execute = vi.spyOn(site.getDb(), 'execute');
  expect(modules.length).toBe(500);
  demoSite.received.length = 0;

  expect(await CoreCourseModulePrefetchDelegate.getModulesStatus(modules, HANDBOOK)).toMatchObject({
    status: NOT_DOWNLOADED,
    total: 500,
  });
  // Fewer than 8 database calls for 500 activities rules out one call for each. The site isn't
  // asked either, as nothing is on the device that could be outdated.
  expect(execute.mock.calls.length).toBeLessThan(8);
  expect(demoSite.received).toEqual([]);

  // Forgets the calls so far but goes on counting. The 500 single questions must then be answered
  // from what the question about the list has left in the cache.
  execute.mockClear();
  await Promise.all(modules.map((module) => statusOf(module)));
  expect(execute).not.toHaveBeenCalled();
});

test('a list needs the code of those activities only that are on the device', async () => {
  const isDownloadable = vi.fn(async () => true);
  await addPrefetchHandlers(site, prefetchHandler('page', { isDownloadable }));
  const [first, second] = await modulesOf(MOUNTAINS, 'page');
  await download([first], 1000);
  const getStatus = (module: CoreCourseModuleData): Promise<string> =>
    CoreCourseModulePrefetchDelegate.getStatusOnDevice(module, MOUNTAINS);
  // The entries are evaluated from left to right, so the calls are counted after the state is
  // known. Nothing is stored for the second page, which is enough for the answer without calling
  // its handler.
  expect([await getStatus(second), isDownloadable.mock.calls.length]).toEqual([NOT_DOWNLOADED, 0]);
  expect(await getStatus(first)).toBe(DOWNLOADED);
});

test('asks the site at once what has changed in all that is on the device', async () => {
  // As the site can't be asked about a choice, a downloaded one is reported as outdated and isn't
  // part of any request.
  const choices = prefetchHandler('choice', { canUseCheckUpdates: async () => false });
  await addPrefetchHandlers(site, prefetchHandler('page'), prefetchHandler('url'), choices);
  const modules = await modulesOf(MOUNTAINS);
  const ofType = (type: string) => modules.filter(({ modname }) => modname === type);
  const pages = ofType('page');
  const links = ofType('url');
  const [choice] = ofType('choice');
  const onDevice = [...links, ...pages, choice];
  await download(onDevice, 1000);
  // All was downloaded at 1000. The first page has new files at 2000 and is outdated. The second
  // has changed at 2000 too, but only in its configuration, which doesn't count. The files of the
  // third changed at 900, before the download.
  demoSite.module(pages[0].id).module.updates = [{ name: 'contentfiles', time: 2000 }];
  demoSite.module(pages[1].id).module.updates = [{ name: 'configuration', time: 2000 }];
  demoSite.module(pages[2].id).module.updates = [{ name: 'contentfiles', time: 900 }];
  // Without an answer from the site the page is reported as outdated, to be on the sure side, but
  // its stored status stays DOWNLOADED, as the last check of this test shows.
  demoSite.module(pages[3].id).module.cannotTellUpdates = true;

  // Of the 18 activities on the device three are outdated, which leaves 15 as downloaded.
  const { status, outdated, downloaded } = await CoreCourseModulePrefetchDelegate.getModulesStatus(modules, MOUNTAINS);
  expect([status, outdated.map(({ id }) => id), downloaded.length]).toEqual([
    NOT_DOWNLOADED,
    [pages[0].id, choice.id, pages[3].id],
    15,
  ]);
  // The 17 pages and links are divided into a request for ten and one for seven. Their ids go out
  // in ascending order over both; the sort needs its function because numbers are otherwise
  // compared as text, with 10 before 9.
  expect(checked().map(({ length }) => length)).toEqual([10, 7]);
  expect(checked().flat()).toEqual([...pages, ...links].map(({ id }) => id).sort((a, b) => a - b));
  // when an activity has really changed, that is stored
  expect(
    await Promise.all(
      [pages[0], pages[3]].map(({ id }) => CoreFilepool.getPackageStatus(site.getId(), 'mod_page', id)),
    ),
  ).toEqual([OUTDATED, DOWNLOADED]);
});

test('falls back on the last answer while the site is out of reach', async () => {
  await addPrefetchHandlers(site, prefetchHandler('page'));
  const [early, late] = await modulesOf(BRIDGES, 'page');
  // This time is later than both downloads of the test, so it can't be the reason why one of the
  // activities is left out at the end.
  const update = [{ name: 'contentfiles', time: 4e9 }];
  await download([early, late], 900);
  playConnection('none');
  demoSite.offline = true;
  // The site has never answered yet, so there is nothing to fall back on, and the result is empty
  // instead of an error.
  expect(await CoreCourseModulePrefetchDelegate.getCourseUpdates([early, late], BRIDGES)).toEqual({});

  playConnection('wifi');
  demoSite.offline = false;
  [early, late].forEach(({ id }) => {
    demoSite.module(id).module.updates = update;
  });
  // The answer is received at second 1000, after both downloads at 900.
  const now = vi.spyOn(Date, 'now').mockReturnValue(1000000);
  await CoreCourseModulePrefetchDelegate.getCourseUpdates([early, late], BRIDGES);
  now.mockRestore();
  // The second page is downloaded again at 1100, after the last answer. That answer says nothing
  // about the new download, so only the first page may be in the result. The answer is made old
  // first, so that the site is tried again.
  await download([late], 1100);
  await CoreCourseModulePrefetchDelegate.invalidateCourseUpdates(BRIDGES);
  demoSite.offline = true;
  expect(Object.keys(await CoreCourseModulePrefetchDelegate.getCourseUpdates([early, late], BRIDGES))).toEqual([
    String(early.id),
  ]);
});

test('remembers states until something happens, and tells which section has changed', async () => {
  const isDownloadable = vi.fn(async () => true);
  const getDownloadSize = vi.fn(async () => ({ size: 5, total: true }));
  const changed = vi.fn();
  await addPrefetchHandlers(site, prefetchHandler('page', { isDownloadable, getDownloadSize }));
  CoreEvents.on(CoreEvents.SECTION_STATUS_CHANGED, ({ courseId, sectionId }) => changed(courseId, sectionId));
  const [page] = await modulesOf(BRIDGES, 'page');
  const ask = async (): Promise<string> => {
    await CoreCourseModulePrefetchDelegate.getModuleDownloadSize(page, BRIDGES);
    return statusOf(page);
  };
  // The number of calls so far for, in this order, `isDownloadable`, `getDownloadSize` and the
  // event of the section.
  const calls = (): number[] => [isDownloadable, getDownloadSize, changed].map(({ mock }) => mock.calls.length);

  expect([await ask(), await ask(), calls()]).toEqual([NOT_DOWNLOADED, NOT_DOWNLOADED, [1, 1, 0]]);
  // This repeats the status that is already known, while the next line brings a new one. Both
  // together lead to one event for the section and to one new calculation of state and size.
  CoreCourseModulePrefetchDelegate.updateStatusCache(NOT_DOWNLOADED, 'mod_page', page.id);
  await setStatus(page, OUTDATED);
  expect([await ask(), calls()]).toEqual([OUTDATED, [2, 2, 1]]);
  expect(changed).toHaveBeenCalledWith(BRIDGES, page.section);

  // The event is about another account. On the same site, its activities have the same ids.
  CoreEvents.trigger(
    CoreEvents.PACKAGE_STATUS_CHANGED,
    { component: 'mod_page', componentId: page.id, status: DOWNLOADED },
    'other',
  );
  expect([await ask(), calls()]).toEqual([OUTDATED, [2, 2, 1]]);
  // Leaving the account empties the cache, so the handler is asked a third time. The status is
  // still OUTDATED because it is stored, and the section hasn't changed, so there is no further
  // event.
  CoreEvents.trigger(CoreEvents.LOGOUT, {}, site.getId());
  expect([await ask(), calls()]).toEqual([OUTDATED, [3, 3, 1]]);
});

test('gives no other account what the user has wanted downloaded', async () => {
  const prefetch = vi.fn(async () => undefined);
  // Another user logs in while the changes are being sent, which comes before the download. The
  // download must then be cancelled before `prefetch` is called, or it would run for the wrong
  // account.
  const sync = async (): Promise<undefined> => void (await logIn(demoSite, 'teacher'));
  await addPrefetchHandlers(site, prefetchHandler('page', { prefetch, sync }));
  const [page] = await modulesOf(BRIDGES, 'page');
  await expect(CoreCourseModulePrefetchDelegate.prefetchModule(page, BRIDGES, true)).rejects.toBeInstanceOf(
    CoreCanceledError,
  );
  expect(prefetch).not.toHaveBeenCalled();
});

test('forgets what was worked out for an account that has left', async () => {
  const answer = new CorePromisedValue<boolean>();
  const isDownloadable = vi.fn<() => Promise<boolean>>().mockResolvedValue(true);
  // The first question waits for `answer`; later ones get true at once.
  isDownloadable.mockReturnValueOnce(answer);
  await addPrefetchHandlers(site, prefetchHandler('page', { isDownloadable }));
  const [page] = await modulesOf(BRIDGES, 'page');
  const old = statusOf(page);
  CoreSites.unsetCurrentSite();
  // The answer comes after the account has left. The one who asked still gets it, but it must not
  // be kept: otherwise the last line would find NOT_DOWNLOADABLE instead of asking again.
  answer.resolve(false);
  expect(await old).toBe(NOT_DOWNLOADABLE);
  await CoreSites.loadSite(site.getId());
  expect(await statusOf(page)).toBe(NOT_DOWNLOADED);
});

test('takes up a download that was cut off', async () => {
  const prefetch = vi.fn(() => Promise.reject(new Error('No')));
  await addPrefetchHandlers(site, prefetchHandler('page', { prefetch }));
  const [page] = await modulesOf(BRIDGES, 'page');
  // Nothing is awaited here: the status is returned at once, and `prefetch` has been called by
  // then. Its failure doesn't reach the caller.
  expect([CoreCourseModulePrefetchDelegate.determineModuleStatus(page, DOWNLOADING), prefetch.mock.calls]).toEqual([
    DOWNLOADING,
    [[page, BRIDGES]],
  ]);
});

test('gives up a cut-off download that can no longer begin, but not for want of a connection', async () => {
  const prefetch = vi.fn(() => Promise.reject(new Error('Gone from the site')));
  await addPrefetchHandlers(site, prefetchHandler('page', { prefetch }));
  const [page] = await modulesOf(BRIDGES, 'page');
  const stored = () => CoreFilepool.getPackageStatus(site.getId(), 'mod_page', page.id);
  // The order matters. OUTDATED is the status to which the activity goes back when the download
  // fails, so it must be stored before DOWNLOADING.
  await setStatus(page, OUTDATED);
  await setStatus(page, DOWNLOADING);
  playConnection('none');
  expect([await statusOf(page), await stored()]).toEqual([DOWNLOADING, DOWNLOADING]);
  playConnection('wifi');
  // The new attempt fails in the background, so the answer is still DOWNLOADING, and the stored
  // status has to be waited for.
  expect(await statusOf(page)).toBe(DOWNLOADING);
  await vi.waitFor(async () => expect(await stored()).toBe(OUTDATED));
});

test('does not take a download for there that was deleted while the site was asked', async () => {
  await addPrefetchHandlers(site, prefetchHandler('page'));
  const [page] = await modulesOf(BRIDGES, 'page');
  const answer = new CorePromisedValue<unknown>();
  await download([page], 1000);
  const read = vi.spyOn(site, 'read').mockReturnValue(answer);
  const status = statusOf(page);
  // The files must be removed only when the request is on its way, as the test is about an answer
  // that arrives after the removal.
  await vi.waitFor(() => expect(read).toHaveBeenCalledWith(CHECK, expect.anything(), expect.anything()));
  await CoreCourseModulePrefetchDelegate.removeModuleFiles(page, BRIDGES);
  // This change would make a download outdated. The second question shows that the late answer
  // hasn't been stored either.
  answer.resolve({ instances: [{ contextlevel: 'module', id: page.id, updates: [{ name: 'contentfiles' }] }] });
  expect([await status, await statusOf(page)]).toEqual([NOT_DOWNLOADED, NOT_DOWNLOADED]);
});

test('has types of which nothing can be downloaded', async () => {
  const pages = prefetchHandler('page', {
    isDownloadable: () => Promise.reject(new Error('No')),
    skipListStatus: true,
  });
  await addPrefetchHandlers(site, pages, prefetchHandler('forum'));
  const [page] = await modulesOf(BRIDGES, 'page');
  const [forum] = await modulesOf(BRIDGES, 'forum');
  // In turn: a handler that fails to answer, a type without a handler, an activity that the user
  // can't see, and one that can be downloaded.
  expect(
    await Promise.all(
      [page, { ...page, modname: 'foo' }, { ...forum, uservisible: false }, forum].map((module) => statusOf(module)),
    ),
  ).toEqual([NOT_DOWNLOADABLE, NOT_DOWNLOADABLE, NOT_DOWNLOADABLE, NOT_DOWNLOADED]);
  // Only the forum is counted. The page has `skipListStatus` and can't be downloaded either.
  expect(
    await CoreCourseModulePrefetchDelegate.getModulesStatus([page, forum], BRIDGES, undefined, false, true),
  ).toMatchObject({ total: 1 });
});

test('downloads a list once, and tells everybody how far it is', async () => {
  const answers = [0, 1, 2].map(() => new CorePromisedValue<void>());
  const prefetch = vi.fn<() => Promise<void>>();
  answers.forEach((answer) => prefetch.mockReturnValueOnce(answer));
  await addPrefetchHandlers(site, prefetchHandler('forum', { prefetch }));
  const [forums, pages] = await Promise.all(['forum', 'page'].map((type) => modulesOf(BRIDGES, type)));
  // There is no handler for pages, so only the three forums are downloaded and counted.
  const modules = [...forums.slice(0, 3), ...pages.slice(0, 2)];
  const first: number[] = [];
  const second: number[] = [];
  const start = (progress: number[]): Promise<void> =>
    CoreCourseModulePrefetchDelegate.prefetchModules('Section-1', modules, BRIDGES, ({ count }) =>
      progress.push(count),
    );

  const running = start(first);
  expect(CoreCourseModulePrefetchDelegate.isBeingDownloaded('Section-1')).toBe(true);
  await vi.waitFor(() => expect(prefetch).toHaveBeenCalledTimes(3));
  answers[0].resolve();
  // The second caller may join only after the first forum is done, so that it starts with a count
  // of 1. It gets the same promise, and no download is started twice.
  await vi.waitFor(() => expect(first).toEqual([0, 1]));
  expect(start(second)).toBe(running);
  answers[1].reject(new Error('One is broken'));
  answers[2].resolve();
  await expect(running).rejects.toMatchObject({
    message: 'One is broken',
    title: 'Not everything could be downloaded',
  });
  // The failed forum doesn't stop the others and isn't counted, so both callers end at 2 of 3. The
  // list is free for a new download afterwards, even though it has failed.
  expect([first, second, CoreCourseModulePrefetchDelegate.isBeingDownloaded('Section-1')]).toEqual([
    [0, 1, 2],
    [1, 2],
    false,
  ]);
});

test('deletes the files of an activity', async () => {
  const removeFiles = vi.fn(async () => undefined);
  await addPrefetchHandlers(site, prefetchHandler('page', { removeFiles, getDownloadedSize: async () => 7 }));
  const [page] = await modulesOf(BRIDGES, 'page');
  await download([page], 1000);
  expect(await CoreCourseModulePrefetchDelegate.getModuleDownloadedSize(page, BRIDGES)).toBe(7);
  await CoreCourseModulePrefetchDelegate.removeModuleFiles(page, BRIDGES);
  expect([removeFiles.mock.calls.length, await statusOf(page)]).toEqual([1, NOT_DOWNLOADED]);

  await download([page], 1000);
  // the activity was hidden after it was downloaded
  await CoreCourseModulePrefetchDelegate.removeModuleFiles({ ...page, uservisible: false }, BRIDGES);
  // Asks with the visible `page`, since a hidden activity is NOT_DOWNLOADABLE whatever is stored
  // and would prove nothing about the removal.
  expect(await statusOf(page)).toBe(NOT_DOWNLOADED);
});
