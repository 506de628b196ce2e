/*
 * Plays lessons against a demo site and checks what the site holds afterwards: with a connection,
 * without one, and when the connection or the app ends just as something is sent. `beforeEach`
 * sets `demoSite` and `site`, which the helpers share. A test that drives a session step by step
 * has to leave it before it syncs, as an open session blocks the sync. Where answers are at stake,
 * the attempts stored on the site are the proof that none is lost or counted twice.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreCourse } from '@/core/features/course/services/course';
import { playConnection } from '@/testing/demo-site';
import { endWhileSending } from '@/testing/sudden-end';
import { currentRetake, finishedRetakes } from '../../../../../demo-site/lessons/retakes';
import type { DemoSite } from '../../../../../demo-site/site';
import { AddonModLessonPrefetchHandler } from '../services/handlers/prefetch';
import { AddonModLesson } from '../services/lesson';
import { AddonModLessonSync } from '../services/lesson-sync';
import {
  type Answers,
  fillIn,
  Lessons,
  lessonOnSite,
  playLesson,
  PRACTICE,
  RIGHT_ANSWERS,
  useLessons,
} from '../testing';
import { AddonModLessonPlayerSession } from './player-session';

const RIGHT: Answers = {
  ...RIGHT_ANSWERS,
  'At the top': ' Keystone',
  'In your own words': '<p>Think of its sides.</p>',
  'Which way?': 'Over the river',
};
/**
 * Starts from `RIGHT`, so a question that is not named here is still answered as there: 'In your
 * own words' keeps its text.
 */
const WRONG: Answers = {
  ...RIGHT,
  Stone: 'False',
  'At the top': 'cherry',
  'What pulls': ['cable', 'towers'],
  'Half of it': '19',
  'Who is who': { Deck: 'pulls', Pier: 'stands in the water', Cable: 'carries the cars' },
  'Which way?': 'Along the cables',
  'The first guard': 'False',
  Below: 'Nothing',
  'Against it': 'iron',
  Counting: '11',
};

let demoSite: DemoSite, site: CoreSite;
beforeEach(async () => {
  ({ demoSite, site } = await useLessons());
});

/**
 * Reads `site` when it is called, so it works only after `beforeEach` has run. No password is
 * passed: `open` has to find a stored one.
 */
const sessionAt = (cmId: number): AddonModLessonPlayerSession =>
  new AddonModLessonPlayerSession({ courseId: PRACTICE, cmId, siteId: site.getId() });

async function download(cmId: number): Promise<void> {
  await AddonModLessonPrefetchHandler.prefetch(await CoreCourse.getModule(cmId, PRACTICE), PRACTICE);
}

/** What the end tells of the score, without words. */
const scoresOf = ({ end: { data } }: Awaited<ReturnType<typeof playLesson>>): object =>
  Object.fromEntries(
    Object.values(data).flatMap((item) =>
      ['offline', 'gradeinfo', 'reviewlesson', 'activitylink'].includes(item!.name)
        ? []
        : [[item!.name, Number(item!.value) || item!.value]],
    ),
  );

describe('without a connection', () => {
  it.each([
    ['every type of page', Lessons.EVERY_TYPE, {}, [RIGHT]],
    ['a loop, a branch and second tries', Lessons.EVERY_TYPE, {}, [WRONG, RIGHT]],
    ['fewer attempts than somebody needs', Lessons.EVERY_TYPE, { maxattempts: 1 }, [WRONG, RIGHT]],
    [
      'more questions than somebody answers',
      Lessons.EVERY_TYPE,
      { minquestions: 12, maxattempts: 2 },
      [WRONG, WRONG, RIGHT],
    ],
    ['answers with points', Lessons.POINTS, {}, [WRONG, { ...RIGHT, 'Against it': 'iron' }]],
    ['a lesson behind a password', Lessons.PASSWORD, {}, [WRONG, RIGHT]],
    ['points for an essay', Lessons.EVERY_TYPE, { custom: true, minquestions: 0 }, [RIGHT]],
  ])('%s give the same way and the same grade', async (_name, cmId, rules, answers) => {
    // The settings change before the download, so that the device judges by the same rules as the
    // site.
    Object.assign(lessonOnSite(demoSite, cmId), rules);
    await AddonModLesson.storePassword(lessonOnSite(demoSite, cmId).id, 'keystone');
    // Offline, the session needs the possible jumps from the cache; without them `open` would
    // reject.
    await download(cmId);
    const online = await playLesson(sessionAt(cmId), answers);

    // begins again right after the end, before anything of the next retake was read
    playConnection('none');
    demoSite.offline = true;
    const offline = await playLesson(sessionAt(cmId), answers);
    expect(offline.way).toEqual(online.way);
    // `scoresOf` turns numeric texts into numbers, so '7.50' from one side equals 7.5 from the
    // other. A value that gives zero or no number stays as it came.
    expect(scoresOf(offline)).toEqual(scoresOf(online));
    expect(offline.end.data['offline']?.value).toBe(true);

    playConnection('wifi');
    demoSite.offline = false;
    expect(await AddonModLessonSync.syncLesson(lessonOnSite(demoSite, cmId).id)).toMatchObject({
      updated: true,
      warnings: [],
    });
    // The first retake was played with the site, the second on the device and then synced.
    // Comparing them in order makes a lost, doubled or reordered attempt fail.
    const [first, second] = finishedRetakes(demoSite, lessonOnSite(demoSite, cmId), demoSite.user('aino'));
    expect(second.attempts.map(({ pageid, correct, useranswer }) => [pageid, correct, useranswer])).toEqual(
      first.attempts.map(({ pageid, correct, useranswer }) => [pageid, correct, useranswer]),
    );
    expect(second.views.map(({ pageid }) => pageid)).toEqual(first.views.map(({ pageid }) => pageid));
  });
});

it('who has finished a lesson does not go on with it, whichever page the app began with', async () => {
  const session = sessionAt(Lessons.POINTS);
  await playLesson(session, [RIGHT]);
  expect(await AddonModLesson.getAccessInformation(session.lesson.id)).toMatchObject({ attemptscount: 1 });
});

it('an answer counts once, also when nobody hears that it has arrived', async () => {
  const lesson = lessonOnSite(demoSite, Lessons.POINTS);
  const session = sessionAt(Lessons.POINTS);
  await download(Lessons.POINTS);
  await session.open();
  let { pageId } = await session.launch();
  const goOn = async (): Promise<void> => {
    const pageData = await session.readPage(pageId);
    pageId = (await session.processPage(pageData, fillIn(pageData, RIGHT))).newpageid;
  };
  await goOn();
  // The site stores this answer, but the reply is lost. The session then processes the answer on
  // the device too and keeps it there, so both sides have it.
  demoSite.breaksAfter = 'mod_lesson_process_page';
  await goOn();
  expect(session.offline).toBe(true);
  await goOn();
  session.leave();

  // The same break again, now in the middle of the sync: what has arrived must not be counted once
  // more by the second sync.
  Object.assign(demoSite, { offline: false, breaksAfter: 'mod_lesson_process_page' });
  await expect(AddonModLessonSync.syncLesson(lesson.id)).rejects.toThrow();
  demoSite.offline = false;
  expect(await AddonModLessonSync.syncLesson(lesson.id)).toMatchObject({ updated: true, warnings: [] });
  const [, below, against] = lesson.pages;
  const { attempts } = currentRetake(demoSite, lesson, demoSite.user('aino'))!;
  expect(attempts.map(({ pageid }) => pageid)).toEqual([below.id, against.id]);
});

it('an answer that has arrived counts once, also when it is given again as the device could not judge it', async () => {
  const session = sessionAt(Lessons.POINTS);
  await session.open();
  const first = await session.readPage((await session.launch()).pageId);
  const pageData = await session.readPage((await session.processPage(first, fillIn(first, RIGHT))).newpageid);
  // With the jumps in the cache the session can switch to the device, yet it can't judge the
  // answer there: `processPage` rejects with `offline` already set.
  await AddonModLesson.getPagesPossibleJumps(session.lesson.id); // all other pages are missing
  demoSite.breaksAfter = 'mod_lesson_process_page';
  await expect(session.processPage(pageData, fillIn(pageData, RIGHT))).rejects.toThrow();
  demoSite.offline = false;
  // The same `pageData` object and equal answers keep the sending time of the first try. It goes
  // along with the answer, so that the sync can tell that the site has it.
  await session.processPage(pageData, fillIn(pageData, RIGHT));
  session.leave();
  expect(await AddonModLessonSync.syncLesson(session.lesson.id)).toMatchObject({ warnings: [] });
  const { attempts } = currentRetake(demoSite, lessonOnSite(demoSite, Lessons.POINTS), demoSite.user('aino'))!;
  expect(attempts).toHaveLength(1);
});

it('who comes back to an end of which nobody has heard does not end the next retake', async () => {
  await download(Lessons.POINTS);
  demoSite.breaksAfter = 'mod_lesson_finish_attempt';
  await playLesson(sessionAt(Lessons.POINTS), [RIGHT]);
  demoSite.offline = false;
  const session = sessionAt(Lessons.POINTS);
  await session.open();
  // `finish` first sends what waits on the device. The site already has the end, so a second one
  // would close the following retake.
  await expect(session.finish()).rejects.toThrow('finished on the site');
  session.leave();
  expect(demoSite.received.filter(({ name }) => name === 'mod_lesson_finish_attempt')).toHaveLength(1);
});

it.each([
  ['has not arrived', false, false],
  ['has arrived', true, false],
  ['was given on another device in the end', false, true],
])('the app ends while it sends an answer that %s', async (_, hasArrived, isElsewhere) => {
  const session = sessionAt(Lessons.POINTS);
  await session.open();
  const first = await session.readPage((await session.launch()).pageId);
  const pageData = await session.readPage((await session.processPage(first, fillIn(first, RIGHT))).newpageid);
  const data = fillIn(pageData, RIGHT);
  const { startAgain } = await endWhileSending(
    { demoSite, site },
    { name: 'mod_lesson_process_page', hasArrived },
    async () => session.processPage(pageData, data),
  );
  session.leave();

  if (isElsewhere) {
    // The site's clock moves on, so that the answer from elsewhere is later than the one that was
    // cut off. `processPageOnline` goes round the session, as another device would.
    demoSite.clockAhead = 600_000;
    await AddonModLesson.processPageOnline(session.lesson.id, pageData.page!.id, data);
  }
  await startAgain();
  // where the user goes on if there is no line
  const lastPage = await AddonModLesson.getLastPageSeen(session.lesson.id, session.accessInfo.attemptscount);
  // The kept answer was not judged, so it leads no further than its own page.
  expect(lastPage).toBe(pageData.page!.id);
  const { warnings } = await AddonModLessonSync.syncLesson(session.lesson.id);
  const { attempts } = currentRetake(demoSite, lessonOnSite(demoSite, Lessons.POINTS), demoSite.user('aino'))!;
  // In all three cases the site ends with one attempt at this page, whoever sent it, and the sync
  // gives no warning.
  expect([warnings, attempts.map(({ pageid }) => pageid)]).toEqual([[], [pageData.page!.id]]);
});
