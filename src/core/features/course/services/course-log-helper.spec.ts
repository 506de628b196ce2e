/*
 * Runs CoreCourseLogHelper against a demo site and follows each logged view in two places: the
 * table of stored calls and the list of requests that the demo site received. Views go through log
 * or straight into storage, then a sync sends them. The tests check which calls end up in which
 * place, depending on the connection, on refusals by the site and on calls that fail on their way.
 * They also cover passwords in stored parameters and the course data that must be read again after
 * a sync.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { playConnection } from '@/testing/demo-site';
import { useCourses } from '../testing';
import { CoreCourse } from './course';
import { CoreCourseLogHelper } from './course-log-helper';

const VIEW = 'core_course_view_course';
const BOOK = 'qzaModBook';
let demoSite: DemoSite, site: CoreSite;

beforeEach(async () => {
  ({ demoSite, site } = await useCourses());
});

/** Logs the view of a "chapter" of a book. The test uses the sections of a course for that. */
const view = (chapter: number, courseid = 2): Promise<void> =>
  CoreCourseLogHelper.log(VIEW, { sectionnumber: chapter, courseid }, BOOK, 5);
/**
 * Records without a section number show up as undefined, so an empty list proves that no record at
 * all is left.
 */
const storedChapters = async (): Promise<unknown[]> =>
  (await CoreCourseLogHelper.getAllLogs()).map(
    ({ data }) => (JSON.parse(data) as { sectionnumber: number }).sectionnumber,
  );
/**
 * The demo site receives the numbers as text, hence '1' here but 1 in the stored data.
 */
const sentChapters = (): unknown[] =>
  demoSite.received.filter(({ name }) => name === VIEW).map(({ params }) => params['sectionnumber']);

test('tells the site of a view, or keeps it for later', async () => {
  playConnection('none');
  await view(1);
  expect(await CoreCourseLogHelper.getLogs(BOOK, 5)).toMatchObject([
    { component: BOOK, componentid: 5, ws: VIEW, data: '{"courseid":2,"sectionnumber":1}' },
  ]);

  playConnection('wifi');
  await view(1);
  // The view is sent once, not twice: after a successful call, logOnline deletes the stored record
  // with the same parameters instead of sending it.
  expect([sentChapters(), await storedChapters()]).toEqual([['1'], []]);

  // A refusal by the site reaches the caller and stores nothing, whereas the unreachable site
  // below makes log keep the view, although the device counts as online.
  await expect(view(1, 99)).rejects.toThrow("Can't find data record");
  expect(await storedChapters()).toEqual([]);
  demoSite.offline = true;
  await view(3);
  expect(await storedChapters()).toEqual([3]);
});

test('sends what waits, each view once, and keeps what did not arrive', async () => {
  playConnection('none');
  const now = vi.spyOn(Date, 'now');
  for (const [second, chapter] of [1, 1, 2, 3].entries()) {
    // The times are 0, 1, 2 and 2 seconds. Chapter 3 would share function and time, and thus the
    // key, with chapter 2, so storeOffline raises its time to 3.
    now.mockReturnValue(second < 3 ? second * 1000 : 2000); // the last two chapters are viewed in the same second
    await view(chapter);
  }
  now.mockRestore();
  expect(await storedChapters()).toEqual([1, 1, 2, 3]);

  playConnection('wifi');
  // Bound before the spy replaces it, as calling site.write inside the mock would call the mock
  // again.
  const write = site.write.bind(site);
  vi.spyOn(site, 'write').mockImplementation(async <T>(name: string, params?: object) => {
    if ((params as { sectionnumber: number }).sectionnumber === 2) throw new Error('The connection broke');
    return write<T>(name, params);
  });
  await expect(CoreCourseLogHelper.syncActivity(BOOK, 5)).rejects.toThrow('The connection broke');
  // Chapter 2 failed with an ordinary error, not one of the web service, so it stays for the next
  // sync. Both records of chapter 1 are gone after one call.
  await vi.waitFor(async () => expect(await storedChapters()).toEqual([2]));
  expect(sentChapters().sort()).toEqual(['1', '3']);
});

test('has courses read again whose activities may be complete now', async () => {
  const readCourse = async (): Promise<number> => {
    await CoreCourse.getSections(2);
    return demoSite.received.filter(({ name }) => name === 'core_course_get_contents').length;
  };
  await CoreCourseLogHelper.storeOffline(VIEW, { courseid: 2 }, BOOK, 5);
  // The second reading is answered from the cache, so the site still counts one request.
  expect([await readCourse(), await readCourse()]).toEqual([1, 1]);
  await CoreCourseLogHelper.syncSite();
  expect(await readCourse()).toBe(2);
  // Nothing is left to send, so this sync must not make the stored course data old again.
  await CoreCourseLogHelper.syncSite();
  expect(await readCourse()).toBe(2);
});

test('drops what the site refuses', async () => {
  await CoreCourseLogHelper.storeOffline(VIEW, { courseid: 99 }, BOOK, 5);
  // the key of this password is lost
  await site.getDb().insertRecord('course_activity_log', {
    component: BOOK,
    componentid: 6,
    ws: VIEW,
    data: '{"password":"encrypted:AAAA"}',
    time: 1,
  });
  await expect(CoreCourseLogHelper.syncSite()).rejects.toThrow();
  await vi.waitFor(async () => expect(await storedChapters()).toEqual([]));
});

test.each([
  ['mod_lesson_view_lesson', { lessonid: 3, password: 'open sesame' }],
  [
    'mod_quiz_view_attempt_summary',
    {
      attemptid: 3,
      preflightdata: [
        { name: 'quizpassword', value: 'open sesame' },
        { name: 'confirm', value: '1' },
      ],
    },
  ],
])('keeps no password of %s in the clear', async (ws, params) => {
  // Two different seconds are needed for two records, because the time is only raised when the
  // parameters differ.
  for (let time = 1; time <= 2; time++) {
    vi.spyOn(Date, 'now').mockReturnValue(time * 1000);
    await CoreCourseLogHelper.storeOffline(ws, params, BOOK, 5);
  }
  const [first, second] = await CoreCourseLogHelper.getAllLogs();
  expect(first.data).not.toContain('sesame');
  // Encrypting the same password twice must give the same text, since duplicates and sent calls
  // are found by comparing it.
  expect(first.data).toBe(second.data);

  const write = vi.spyOn(site, 'write').mockResolvedValue({ status: true });
  await CoreCourseLogHelper.syncSite();
  // Two equal records lead to one call, which carries the original parameters with the password
  // decrypted.
  expect(write.mock.calls).toEqual([[ws, params]]);
  expect(await CoreCourseLogHelper.getAllLogs()).toEqual([]);
});
