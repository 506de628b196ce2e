/*
 * Runs the lesson sync and the lesson downloads against a demo site that can go offline, refuse a
 * chosen call, or take a call and lose its answer. The sync cases put work on the device, change
 * something on the site or in the connection, and then compare the warnings, what still waits and
 * what the site has recorded. The helpers read the shared `demoSite` and `lesson` when they are
 * called, so a case that assigns another lesson redirects them too. After a lost answer the site
 * stays offline until a case sets `offline` back to false.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSync } from '@/core/services/sync';
import { logIn } from '@/testing/demo-site';
import type { SiteLesson } from '../../../../../demo-site/lessons/lessons';
import { currentRetake, finishedRetakes } from '../../../../../demo-site/lessons/retakes';
import type { DemoSite } from '../../../../../demo-site/site';
import { ADDON_MOD_LESSON_COMPONENT, AddonModLessonPageTypes } from '../constants';
import { Lessons, lessonOnSite, PRACTICE, useLessons } from '../testing';
import type { AddonModLessonPageWSData } from '../types';
import { AddonModLessonPrefetchHandler } from './handlers/prefetch';
import { AddonModLesson } from './lesson';
import { AddonModLessonOffline } from './lesson-offline';
import { AddonModLessonSync } from './lesson-sync';

let demoSite: DemoSite, site: CoreSite, lesson: SiteLesson;
beforeEach(async () => {
  ({ demoSite, site } = await useLessons());
  lesson = lessonOnSite(demoSite, Lessons.EVERY_TYPE);
});

const user = () => demoSite.user('aino');
/**
 * Counts calls that reached the site, including those whose answer was lost or was an error.
 */
const callsOf = (name: string): number => demoSite.received.filter((call) => call.name === name).length;

/** Reads the first page on the device, so many times. */
async function readOffline(times: number, retake = 0): Promise<void> {
  // The cast stands in for a full page record: just the id and the type are filled in. On the site
  // such a reading shows up among the views of a retake, not among its attempts.
  const page = { id: lesson.pages[0].id, type: 1 } as AddonModLessonPageWSData;
  for (let index = 0; index < times; index++) {
    await AddonModLessonOffline.processPage(lesson.id, PRACTICE, retake, page, { jumpto: '-1' }, lesson.pages[1].id);
  }
}
/**
 * Counts the stored pages of all retakes of the lesson together. A stored end of a retake is not
 * among them, which is why some cases ask `hasOfflineData` instead.
 */
const waiting = async (): Promise<number> => (await AddonModLessonOffline.getLessonAttempts(lesson.id)).length;

/**
 * Leaves nothing on the device and raises the number of finished retakes on the site, so that work
 * stored for retake 0 belongs to an older one afterwards.
 */
async function finishOnSite(): Promise<void> {
  await AddonModLesson.launchRetake(lesson.id);
  await AddonModLesson.finishRetakeOnline(lesson.id);
}

describe('what was done offline', () => {
  beforeEach(() => AddonModLesson.launchRetake(lesson.id));

  it('is sent one by one, and what did not arrive waits', async () => {
    await readOffline(4);
    // The first page arrives, but its answer is lost and the connection is gone. An attempt is
    // deleted after its sending has succeeded, so one call was made and all four readings still
    // wait.
    demoSite.breaksAfter = 'mod_lesson_process_page';
    await expect(AddonModLessonSync.syncLesson(lesson.id)).rejects.toThrow();
    expect([callsOf('mod_lesson_process_page'), await waiting()]).toEqual([1, 4]);

    demoSite.offline = false;
    // A refusal by the site is final, unlike a lost connection: the reading leaves the device with
    // a warning, and the loop goes on. The 4 views are 1 from the broken sync and 3 from this one.
    demoSite.failNext('nopermission', { functionName: 'mod_lesson_process_page', message: 'Not this one' });
    const { updated, warnings } = await AddonModLessonSync.syncLesson(lesson.id);
    expect([updated, warnings]).toEqual([true, [expect.stringContaining('Not this one')]]);
    expect([await waiting(), currentRetake(demoSite, lesson, user())?.views.length]).toEqual([0, 4]);
  });

  it('counts once, though nobody hears which of two answers to the same question have arrived', async () => {
    const [, { id, answers }] = lesson.pages;
    const page = { id, type: AddonModLessonPageTypes.QUESTION } as AddonModLessonPageWSData;
    for (const answer of answers)
      await AddonModLessonOffline.processPage(lesson.id, PRACTICE, 0, page, { answerid: String(answer.id) }, id);
    // Each round gets one answer further. The first sends answer 1 and loses the reply; the second
    // finds answer 1 on the site, skips it and sends answer 2. The last sync has nothing new to
    // send and just clears the device, so each answer is on the site once, in the order given.
    for (let sync = 0; sync < answers.length; sync++) {
      demoSite.breaksAfter = 'mod_lesson_process_page';
      await expect(AddonModLessonSync.syncLesson(lesson.id)).rejects.toThrow();
      demoSite.offline = false;
    }
    await AddonModLessonSync.syncLesson(lesson.id);
    expect(currentRetake(demoSite, lesson, user())?.attempts.map(({ answerid }) => answerid)).toEqual(
      answers.map((answer) => answer.id),
    );
  });

  it('counts when another retake was finished right before, and nothing was read since', async () => {
    const accessInfo = await AddonModLesson.getAccessInformation(lesson.id);
    // Handing over the access information matters here, because the count read offline below has
    // to include this finish already. With a stale 0 the readings would be stored for retake 0
    // while the site is at 1, and the sync would refuse them as late.
    await AddonModLesson.finishRetakeOnline(lesson.id, { accessInfo });
    demoSite.offline = true;
    await readOffline(2, (await AddonModLesson.getAccessInformation(lesson.id)).attemptscount);
    demoSite.offline = false;
    // The new retake was begun without a connection, so the sync has to launch it on the site
    // before sending the two readings.
    const { warnings } = await AddonModLessonSync.syncLesson(lesson.id);
    expect([warnings, currentRetake(demoSite, lesson, user())?.views.length]).toEqual([[], 2]);
  });

  it('is refused when the lesson was finished right before, and can be taken only once', async () => {
    // The shared variable has to change as well, since `readOffline` and `waiting` take the lesson
    // from it.
    lesson = lessonOnSite(demoSite, Lessons.ONCE);
    const { id } = lesson;
    await AddonModLesson.launchRetake(id);
    const accessInfo = await AddonModLesson.getAccessInformation(id);
    await AddonModLesson.finishRetake(await AddonModLesson.getLessonById(PRACTICE, id), PRACTICE, { accessInfo });
    demoSite.offline = true;
    await readOffline(1, (await AddonModLesson.getAccessInformation(id)).attemptscount);
    demoSite.offline = false;
    const { warnings } = await AddonModLessonSync.syncLesson(id);
    // Refused work is taken off the device with one warning; it is not tried again as after a
    // network error.
    expect([warnings.length, await waiting()]).toEqual([1, 0]);
  });

  it('is kept for who has become a teacher meanwhile, whose answers the site does not save', async () => {
    const page = lesson.pages.find(({ title }) => title === 'In your own words')!;
    const essay = { id: page.id, type: AddonModLessonPageTypes.QUESTION } as AddonModLessonPageWSData;
    await readOffline(1);
    await AddonModLessonOffline.processPage(lesson.id, PRACTICE, 0, essay, { 'answer[text]': 'Blue' }, page.id);
    const { course } = demoSite.module(lesson.cmid);
    // The role changes after the answers were stored. The sync compares them with the present
    // rights: a question answered by someone who can manage the lesson does not count, and one
    // such answer among the lost ones is enough to choose the permission message over the one
    // about a finished retake.
    course.students = course.students.filter((name) => name !== 'aino');
    course.teachers = [...course.teachers, 'aino'];
    const { warnings } = await AddonModLessonSync.syncLesson(lesson.id);
    expect([warnings, await waiting()]).toEqual([[expect.stringContaining('permission')], 0]);
    // The essay is kept with its warning, so the user can still get at the text though the attempt
    // itself is deleted.
    expect(await CoreRefusedWork.getAll()).toEqual([expect.objectContaining({ warning: warnings[0], text: 'Blue' })]);
  });

  it('belongs to one retake; older ones are over', async () => {
    await AddonModLesson.finishRetakeOnline(lesson.id);
    await AddonModLesson.launchRetake(lesson.id);
    // These two belong to retake 0, which is over, and the next one to retake 1, which is current.
    await readOffline(2);
    await readOffline(1, 1);
    await AddonModLessonOffline.finishRetake(lesson.id, PRACTICE, 0, true);
    const { warnings } = await AddonModLessonSync.syncLesson(lesson.id);
    // One warning covers both late readings. The stored end of retake 0 is late too, but adds no
    // second warning because there is one already.
    expect(warnings).toEqual([expect.stringContaining('The attempt was finished on the site')]);
    // The single view is the reading of retake 1. The single finish call is the one made online at
    // the start, so the stored end of retake 0 was never sent.
    expect([
      await AddonModLessonOffline.hasOfflineData(lesson.id),
      currentRetake(demoSite, lesson, user())?.views.length,
      callsOf('mod_lesson_finish_attempt'),
    ]).toEqual([false, 1, 1]);
  });

  it('stays while the lesson is closed, also beside the rest of an older retake', async () => {
    await finishOnSite();
    await AddonModLesson.launchRetake(lesson.id);
    await readOffline(1);
    await readOffline(1, 1);
    // The error of a closed lesson is passed on unless the site has finished more retakes than the
    // latest stored number. Here that is 1 against 1, so the sync stops before it deletes
    // anything. Going by the older reading, 1 against 0, it would carry on and refuse work that
    // can still be sent later.
    lesson.deadline = 1;
    await expect(AddonModLessonSync.syncLesson(lesson.id)).rejects.toThrow('closed');
    expect(await waiting()).toBe(2);
  });

  it('is not reported as lost when the end has arrived, but nobody has heard of it', async () => {
    // the lesson can't be opened again by those who have taken it
    lesson.retake = false;
    await readOffline(1);
    await AddonModLessonOffline.finishRetake(lesson.id, PRACTICE, 0, true);
    // The time of sending is stored with the end before the call goes out. The next sync finds the
    // site at retake 1 and the stored end at 0, and that time tells it that the end arrived: it
    // reports an update, gives no warning and does not finish again.
    demoSite.breaksAfter = 'mod_lesson_finish_attempt';
    await expect(AddonModLessonSync.syncLesson(lesson.id)).rejects.toThrow();
    demoSite.offline = false;
    expect(await AddonModLessonSync.syncLesson(lesson.id)).toMatchObject({ updated: true, warnings: [] });
    expect([
      await AddonModLessonOffline.hasOfflineData(lesson.id),
      finishedRetakes(demoSite, lesson, user()).length,
    ]).toEqual([false, 1]);
  });

  it('stays when the user is at work, and the rest of a retake that goes on is no news', async () => {
    // Stores a retake that is not finished. The sync has nothing to send for it and drops the
    // record before it would open the lesson, hence no update and no calls.
    await AddonModLessonOffline.setLastQuestionPageAttempted(lesson.id, PRACTICE, 0, lesson.pages[1].id);
    CoreSync.blockOperation(ADDON_MOD_LESSON_COMPONENT, lesson.id);
    await expect(AddonModLessonSync.syncLesson(lesson.id)).rejects.toThrow('being worked on');

    // Empties the log in place, so that the launch from the setup is not counted. The third
    // argument of the next call lets the player sync past its own block.
    demoSite.received.length = 0;
    expect(await AddonModLessonSync.syncLesson(lesson.id, false, true)).toEqual({ warnings: [], updated: false });
    expect([await AddonModLessonOffline.hasOfflineData(lesson.id), demoSite.received]).toEqual([false, []]);
  });

  it.each([
    [false, { retake: 0, pageid: 9120000 }],
    [true, undefined],
  ])('can be reviewed once it is finished, but not when the player asks (%s)', async (isPlayer, note) => {
    await readOffline(1);
    // The last argument says that time ran out. It has to survive the second finish, which does
    // not repeat it, and reach the site as 'true'.
    await AddonModLessonOffline.finishRetake(lesson.id, PRACTICE, 0, true, true);
    // the user ends the retake again, which gives no more time
    await AddonModLessonOffline.finishRetake(lesson.id, PRACTICE, 0, true);
    const { finished } = await AddonModLessonSync.syncLesson(lesson.id, false, isPlayer);
    expect(finished?.data['reviewlesson']?.value).toContain('pageid=9120000');
    expect(demoSite.received.find(({ name }) => name === 'mod_lesson_finish_attempt')?.params).toMatchObject({
      outoftime: 'true',
    });
    // The sync does not wait for the note about the review to be stored, so it may appear a moment
    // after the result. For the player no note is written, as it shows the end itself.
    await vi.waitFor(async () =>
      expect(await AddonModLessonSync.getRetakeFinishedInSync(lesson.id)).toEqual(
        note && expect.objectContaining(note),
      ),
    );
    expect(finishedRetakes(demoSite, lesson, user())).toHaveLength(1);
  });
});

describe('downloads of lessons', () => {
  // `single` decides whether the user can be asked for a password; without it, a protected lesson
  // with no known password makes the download fail.
  const prefetch = async (cmId: number, single = false): Promise<void> =>
    AddonModLessonPrefetchHandler.prefetch(await CoreCourse.getModule(cmId, PRACTICE), PRACTICE, single);
  const status = (cmId: number): Promise<string> =>
    CoreFilepool.getPackageStatus(site.getId(), ADDON_MOD_LESSON_COMPONENT, cmId);

  it('are for those that can be taken offline', async () => {
    const isDownloadable = async (cmId: number): Promise<boolean> =>
      AddonModLessonPrefetchHandler.isDownloadable(await CoreCourse.getModule(cmId, PRACTICE), PRACTICE);
    // The order matches the expected list below. A password does not keep a lesson from being
    // downloadable.
    const ids = [Lessons.EVERY_TYPE, Lessons.PASSWORD, Lessons.ONLINE, Lessons.CLOSED, Lessons.DEPENDENT];
    expect(await Promise.all(ids.map(isDownloadable))).toEqual([true, true, false, false, false]);
  });

  it('begin a retake, unless one was left in the middle', async () => {
    await prefetch(lesson.cmid);
    expect([callsOf('mod_lesson_launch_attempt'), await status(lesson.cmid)]).toEqual([1, CoreConstants.DOWNLOADED]);
    // One processed page leaves the retake in the middle, so the second download must not launch
    // another and the count stays at 1.
    await AddonModLesson.processPageOnline(lesson.id, lesson.pages[0].id, { jumpto: '-1' });
    await prefetch(lesson.cmid);
    expect(callsOf('mod_lesson_launch_attempt')).toBe(1);
  });

  it('ask for the password when the user can answer, and remember it', async () => {
    const { id, cmid } = lessonOnSite(demoSite, Lessons.PASSWORD);
    const ask = vi
      .spyOn(TestBed.inject(CoreDomUtilsProvider), 'promptPassword')
      .mockResolvedValue({ password: 'keystone' });
    await expect(prefetch(cmid)).rejects.toThrow('Behind a door is protected by a password.');
    // While the password is unknown the size can't be told: 0, marked as not the total.
    expect(
      await AddonModLessonPrefetchHandler.getDownloadSize(await CoreCourse.getModule(cmid, PRACTICE), PRACTICE),
    ).toEqual({ size: 0, total: false });
    // This download asks and stores the password. The one after it may not ask, and succeeds with
    // the stored one.
    await prefetch(cmid, true);
    await prefetch(cmid);
    expect([ask.mock.calls.length, await AddonModLesson.getStoredPassword(id), await status(cmid)]).toEqual([
      1,
      'keystone',
      CoreConstants.DOWNLOADED,
    ]);

    // A closed lesson is reported before any prompt, so the number of prompts stays at 1 although
    // asking is allowed.
    lessonOnSite(demoSite, cmid).deadline = 1;
    await expect(
      AddonModLessonPrefetchHandler.getLessonPassword(id, { askPassword: true, readingStrategy: 2 }),
    ).rejects.toThrow('This lesson closed');
    expect(ask).toHaveBeenCalledTimes(1);
  });

  it('fail when nobody can tell where a random page is', async () => {
    lesson.pages[0].answers[0].jumpto = -70;
    // Without the possible jumps the random jump can't be resolved offline, so the download is
    // rejected as a whole.
    demoSite.failNext('dberror', { functionName: 'mod_lesson_get_pages_possible_jumps' });
    await expect(prefetch(lesson.cmid)).rejects.toThrow('jumps to random pages');
  });

  it('bring teachers the reports', async () => {
    // The student has to finish before the teacher logs in, or the report would have no retake to
    // show.
    await finishOnSite();
    site = await logIn(demoSite, 'teacher');
    await prefetch(lesson.cmid);
    // From here on, the overview and the retake can come just from what the download has stored.
    demoSite.offline = true;
    const overview = await AddonModLesson.getRetakesOverview(lesson.id, { groupId: 91 });
    const [student] = overview!.students!;
    expect(
      await AddonModLesson.getUserRetake(lesson.id, student.attempts.at(-1)!.try, { userId: student.id }),
    ).toHaveProperty('answerpages');
  });
});
