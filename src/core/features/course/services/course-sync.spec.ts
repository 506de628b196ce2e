/*
 * Checks that marks made offline reach the site, and which of them are dropped or kept when that
 * fails. In most tests `mark` puts a change into the offline table and a sync runs against the
 * demo site; `waiting` then shows what is left, and `received` counts what the site was asked.
 * Some tests replace `write` or `changeInCache` to look into the middle of the process.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { OUTBOX_TABLE_NAME } from '@/core/services/sync/schema';
import { CoreEvents } from '@/core/singletons/events';
import { holdAnswers, playConnection } from '@/testing/demo-site';
import { BRIDGES, useCourses } from '../testing';
import { CoreCourse } from './course';
import { CoreCourseOffline } from './course-offline';
import { CoreCourseSync, CoreCourseSyncProvider } from './course-sync';
import { MANUAL_COMPLETION_TABLE } from './database';

const DONE = 203;
const OPEN = 235;
const MARK = 'core_completion_update_activity_completion_status_manually';
let demoSite: DemoSite;
let site: CoreSite;

beforeEach(async () => {
  ({ demoSite, site } = await useCourses());
});

/**
 * Writes to the offline table directly, so the change waits there even with a connection. The
 * default time is read before the clock is faked, and the real clock comes back afterwards.
 */
const mark = async (id: number, completed: boolean, time = Date.now()): Promise<void> => {
  const now = vi.spyOn(Date, 'now').mockReturnValue(time);
  await CoreCourseOffline.markCompletedManually(id, completed, BRIDGES);
  now.mockRestore();
};
const waiting = async (): Promise<number[]> =>
  (await CoreCourseOffline.getAllManualCompletions()).map(({ cmid }) => cmid);
const received = (name: string): number => demoSite.received.filter((call) => call.name === name).length;

test('sends what was marked offline', async () => {
  expect(await CoreCourseSync.syncCourse(BRIDGES)).toEqual({ warnings: [], updated: false });
  // With nothing to send, the site isn't called at all, but the course still gets a sync time.
  expect([demoSite.received.length, (await CoreCourseSync.getSyncTime(BRIDGES)) > 0]).toEqual([0, true]);

  await mark(DONE, false);
  await mark(OPEN, true);
  playConnection('none');
  // Both marks have to survive this failure, as the next sync is expected to send them.
  await expect(CoreCourseSync.syncCourse(BRIDGES)).rejects.toThrow();

  playConnection('wifi');
  const synced = vi.fn();
  CoreEvents.on(CoreCourseSyncProvider.AUTO_SYNCED, synced);
  await CoreCourseSync.syncAllCourses();
  expect(synced.mock.calls).toEqual([[{ courseId: BRIDGES, warnings: [], siteId: CoreSites.getCurrentSiteId() }]]);
  expect([received(MARK), received('core_course_get_contents'), await waiting()]).toEqual([2, 1, []]);
});

test.each([
  ['sent', OUTBOX_TABLE_NAME, () => CoreCourse.markCompletedManually(OPEN, true, BRIDGES)],
  ['synced', MANUAL_COMPLETION_TABLE, () => mark(OPEN, true).then(() => CoreCourseSync.syncCourse(BRIDGES))],
])('keeps what is %s until the stored answers know it, as the app may end in between', async (_, table, act) => {
  const kept: number[] = [];
  // Counts the rows at the moment the stored answers are changed: 1 means the row is still there,
  // 0 that it was deleted too early. The set below ignores how often this happens, but doesn't
  // match if it never does.
  vi.spyOn(site, 'changeInCache').mockImplementation(
    async () => void kept.push(await site.getDb().countRecords(table)),
  );
  await act();
  expect(new Set(kept)).toEqual(new Set([1]));
});

test('drops what the site has overtaken, and says so if it matters', async () => {
  const { timecompleted } = (await CoreCourse.getActivitiesCompletionStatus(BRIDGES))[DONE];
  for (const [completed, warnings] of [
    [true, 0],
    [false, 1],
  ] as const) {
    // Half a second older than the site's own time, for example 99,500 ms against 100 s. The first
    // round agrees with the site and gives no warning; the second contradicts it and gives one.
    await mark(DONE, completed, timecompleted * 1000 - 500);
    const result = await CoreCourseSync.syncCourse(BRIDGES, 'Bridges');
    expect([result.updated, result.warnings.length, await waiting()]).toEqual([false, warnings, []]);
  }
  // the course is read again to show the state that the site has
  expect([received(MARK), received('core_course_get_contents')]).toEqual([0, 2]);
});

test('keeps what was changed offline after a change online, on a device whose clock is slow', async () => {
  // The site is five minutes ahead. Stamped with the device's time, the offline change would seem
  // older than the online one and be dropped, so `toCompletionRow` takes the time from
  // `CoreSiteClock`.
  demoSite.clockAhead = 5 * 60_000;
  await CoreCourse.markCompletedManually(OPEN, true, BRIDGES);
  playConnection('none');
  await CoreCourse.markCompletedManually(OPEN, false, BRIDGES);
  playConnection('wifi');
  expect(await CoreCourseSync.syncCourse(BRIDGES)).toEqual({ warnings: [], updated: true });
  expect(
    (await CoreCourse.getActivitiesCompletionStatus(BRIDGES, undefined, undefined, false, true, false))[OPEN].state,
  ).toBe(0);
});

test('drops what the site refuses, with its reason', async () => {
  demoSite.module(OPEN).module.refusesCompletion = true;
  await mark(OPEN, true);
  // A refused mark is removed as well, so the next sync doesn't send it again.
  const { updated, warnings } = await CoreCourseSync.syncCourse(BRIDGES, 'Bridges');
  expect([updated, await waiting()]).toEqual([true, []]);
  expect(warnings[0].message).toBe(
    'What you marked offline in the course “Bridges” could not be saved. Cannot change completion.',
  );
});

test('keeps nothing that belongs to a deleted course', async () => {
  await mark(OPEN, true);
  demoSite.courses.splice(
    demoSite.courses.findIndex(({ id }) => id === BRIDGES),
    1,
  );
  const { warnings } = await CoreCourseSync.syncCourse(BRIDGES, 'Bridges');
  expect([warnings.length, await waiting()]).toEqual([1, []]);
});

test('keeps a change that the user makes while an older one is being sent', async () => {
  // A second older than the mark made during `write`, so that the two differ in `timecompleted`.
  // Both have the same `cmid`, and the later one must remain for the second sync.
  await mark(OPEN, true, Date.now() - 1000);
  const write = vi.spyOn(CoreSites.getRequiredCurrentSite(), 'write').mockImplementationOnce(async <T>() => {
    await mark(OPEN, false);
    return { status: true } as T;
  });
  await CoreCourseSync.syncCourse(BRIDGES);
  expect(await waiting()).toEqual([OPEN]);
  await CoreCourseSync.syncCourse(BRIDGES);
  expect([write.mock.calls.map(([, params]) => params), await waiting()]).toEqual([
    [
      { cmid: OPEN, completed: true },
      { cmid: OPEN, completed: false },
    ],
    [],
  ]);
});

test('has nothing older to send than what the user is marking at the moment', async () => {
  await mark(OPEN, true);
  const { release } = holdAnswers(demoSite);
  const marking = CoreCourse.markCompletedManually(OPEN, false, BRIDGES);
  // While the answer is held back, the offline row already has the new state, so a sync at this
  // moment would not find the older mark.
  await vi.waitFor(async () =>
    expect(await CoreCourseOffline.getManualCompletion(OPEN)).toMatchObject({ completed: 0 }),
  );
  release();
  await marking;
  expect(await waiting()).toEqual([]);
});

test('keeps what did not arrive', async () => {
  await mark(OPEN, true);
  vi.spyOn(CoreSites.getRequiredCurrentSite(), 'write').mockRejectedValue(new Error('The connection broke'));
  // Unlike a refusal, a broken connection leaves the mark waiting, and the sync time stays 0.
  await expect(CoreCourseSync.syncCourse(BRIDGES)).rejects.toThrow('The connection broke');
  expect([await waiting(), await CoreCourseSync.getSyncTime(BRIDGES)]).toEqual([[OPEN], 0]);
});
