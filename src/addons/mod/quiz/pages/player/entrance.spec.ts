/*
 * Plays the ways into a quiz attempt that go wrong: a start whose response is lost, an attempt
 * that is over by the time the user returns, answers left waiting on the device, and a user who
 * leaves halfway. Most tests set up the demo site, bring an attempt into the awkward state through
 * the app's own services, and then let an entrance enter. What counts is which attempt comes back
 * and how many exist afterwards, since an entrance must neither lose an attempt nor begin one
 * unasked. Entrances that got in, or that are called again, are left at the end, which lifts their
 * block on syncs.
 */
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreDomUtilsProvider } from '@/core/services/dom-utils';
import { CoreSync } from '@/core/services/sync';
import { playConnection } from '@/testing/demo-site';
import { attemptsAt, processAnswers } from '../../../../../../demo-site/quizzes/attempts';
import { findQuiz } from '../../../../../../demo-site/quizzes/quizzes';
import { AddonModQuizPlayedAttempt } from '../../classes/played-attempt';
import { ADDON_MOD_QUIZ_COMPONENT } from '../../constants';
import { AddonModQuizAccessRuleDelegateService } from '../../services/access-rules-delegate';
import { AddonModQuiz, AddonModQuizProvider } from '../../services/quiz';
import { AddonModQuizHelper } from '../../services/quiz-helper';
import { AddonModQuizSync, AddonModQuizSyncProvider } from '../../services/quiz-sync';
import { PRACTICE, Quizzes, useQuizzes } from '../../testing';
import { AddonModQuizEntrance } from './entrance';

/** Begins an attempt, and leaves an answer on the device as when the session ends. */
async function keepAnswer(): Promise<{ site: CoreSite; played: AddonModQuizPlayedAttempt }> {
  const { demoSite, site } = await useQuizzes();
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  const played = new AddonModQuizPlayedAttempt(quiz, attempt, {}, false);
  await played.readSummary();
  // The failure is limited to the call that sends answers, so the attempt itself exists on the
  // site and only the answer stays behind.
  demoSite.failNext('tokeninvalid', { functionName: 'mod_quiz_process_attempt' });
  await expect(played.save(async () => ({ [`q${attempt.uniqueid}:1_answer`]: 'top' }))).rejects.toThrow();
  return { site, played };
}

test('an attempt that has begun without an answer is gone on with', async () => {
  const { demoSite, site } = await useQuizzes();
  const entrance = new AddonModQuizEntrance(PRACTICE, Quizzes.SEVERAL_PAGES, site.getId());
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const before = await AddonModQuiz.getUserAttempts(quiz.id);
  // The site still carries out the start, but the connection is gone afterwards. The entrance
  // therefore fails without knowing its attempt, drops what it had read, and has to read the list
  // again on the second try.
  demoSite.breaksAfter = 'mod_quiz_start_attempt';
  await expect(entrance.enter()).rejects.toThrow();
  demoSite.offline = false;
  const played = await entrance.enter();
  const after = await AddonModQuiz.getUserAttempts(quiz.id, played!.options);
  // With two attempts before, there must be three now, and the one being played must be the last.
  // A second start would make it four.
  expect([played!.attempt.id, after.length]).toEqual([after.at(-1)!.id, before.length + 1]);
  entrance.leave();
});

test('the right password is asked for once, though nobody has heard that the attempt has begun', async () => {
  await useQuizzes();
  vi.spyOn(TestBed.inject(AddonModQuizAccessRuleDelegateService), 'isPreflightCheckRequired').mockResolvedValue(true);
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.PASSWORD);
  const openModal = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'openModal')
    .mockResolvedValue({ quizpassword: 'keystone' });
  const service = TestBed.inject(AddonModQuizProvider);
  const start = service.startAttempt.bind(service);
  // The real start runs first, so the attempt exists although the caller sees a network error.
  // Only the first call is replaced; later ones reach the real method.
  vi.spyOn(service, 'startAttempt').mockImplementationOnce(async (...params) => {
    await start(...params);
    throw new CoreNetworkError(); // the answer got lost
  });
  await AddonModQuizHelper.getAndCheckPreflightData(quiz, await AddonModQuiz.getQuizAccessInformation(quiz.id), {});
  expect(openModal).toHaveBeenCalledOnce();
});

test('who comes back to an attempt that is over learns so, and begins no other by that', async () => {
  const { site, played } = await keepAnswer();
  const { quiz, attempt } = played;
  await played.save(async () => ({}), true);
  const before = await AddonModQuiz.getUserAttempts(quiz.id, played.options);
  const entrance = new AddonModQuizEntrance(PRACTICE, Quizzes.SEVERAL_PAGES, site.getId());
  const show = vi
    .spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlertWithOptions')
    .mockResolvedValue(document.createElement('ion-alert'));
  await expect(entrance.enter()).rejects.toThrow();
  // The alert is polled for, as it need not be up yet when entering is refused.
  await vi.waitFor(() =>
    expect(show.mock.lastCall).toMatchObject([{ message: expect.stringContaining('finished') as string }]),
  );
  expect(await AddonModQuiz.getUserAttempts(quiz.id, played.options)).toHaveLength(before.length);
  // The refusal stored no data in the entrance, so this call reads the attempts afresh. The user
  // has now been told, and a new attempt with a higher id may begin.
  expect((await entrance.enter())!.attempt.id).toBeGreaterThan(attempt.id);
  entrance.leave();
});

test('who goes on with an attempt that he has submitted on another device learns so, and begins no other by that', async () => {
  const { demoSite, site } = await useQuizzes();
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  // Entering compares the site's list with the cached one to learn what the user has seen, and
  // treats a failed cache read as an empty list. So the list is fetched once beforehand.
  await AddonModQuiz.getUserAttempts(quiz.id);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  const onSite = () =>
    attemptsAt(
      demoSite,
      findQuiz(demoSite, ({ id }) => id === Quizzes.SEVERAL_PAGES),
      demoSite.user('aino'),
    );
  // Changes the attempt directly on the demo site, so the app hears nothing of it, just as with
  // another device.
  processAnswers(onSite().at(-1)!, {}, true, false);
  const entrance = new AddonModQuizEntrance(PRACTICE, Quizzes.SEVERAL_PAGES, site.getId());
  await expect(entrance.enter()).rejects.toThrow('Finished');
  expect(onSite()).toHaveLength(1);
  expect((await entrance.enter())!.attempt.id).toBeGreaterThan(attempt.id);
  entrance.leave();
});

test('who leaves while earlier answers are sent keeps nobody from sending more', async () => {
  const {
    site,
    played: { quiz },
  } = await keepAnswer();
  const entrance = new AddonModQuizEntrance(PRACTICE, Quizzes.SEVERAL_PAGES, site.getId());
  const service = TestBed.inject(AddonModQuizSyncProvider);
  // Bound before the spy is set, because the replacement below stays in place and would otherwise
  // call itself without end.
  const sync = service.syncQuiz.bind(service);
  vi.spyOn(service, 'syncQuiz').mockImplementation((...params) => {
    const syncing = sync(...params);
    // Leaves while the sync is still pending. The entrance must notice this once the sync is done
    // and return before it blocks syncs, since nobody would call leave again to lift that block.
    entrance.leave();
    return syncing;
  });
  // The elements are evaluated in order, so the block is looked up only after entering has ended.
  expect([await entrance.enter(), CoreSync.isBlocked(ADDON_MOD_QUIZ_COMPONENT, quiz.id)]).toEqual([undefined, false]);
  expect(service.syncQuiz).toHaveBeenCalledOnce();
});

test('answers that wait don’t let an attempt on the site go on without a connection', async () => {
  const { site } = await useQuizzes();
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const first = new AddonModQuizEntrance(PRACTICE, Quizzes.SEVERAL_PAGES, site.getId());
  const played = (await first.enter())!;
  await played.readPage(0);
  playConnection('none');
  await expect(played.save(async () => ({ [`q${played.attempt.uniqueid}:1_answer`]: 'top' }))).rejects.toThrow();
  first.leave();
  expect(await AddonModQuizSync.hasDataToSync(quiz.id)).toBe(true);
  // Without a connection, an unfinished attempt on the device would count as an offline one, but
  // this one is known to be on the site. The entrance therefore reads from the network only, and
  // fails.
  await expect(new AddonModQuizEntrance(PRACTICE, Quizzes.SEVERAL_PAGES, site.getId()).enter()).rejects.toThrow();
});

test.each([
  ['did not arrive', 'upgraderunning'],
  ['waited as the session had ended', 'tokeninvalid'],
])('an attempt whose time is over can still be submitted when answers %s', async (_, error) => {
  const { demoSite, site } = await useQuizzes();
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'openModal').mockResolvedValue({});
  const first = new AddonModQuizEntrance(PRACTICE, Quizzes.TIMED, site.getId());
  const played = (await first.enter())!;
  await played.readSummary();
  const answers = { [`q${played.attempt.uniqueid}:1_answer`]: 'top' };
  demoSite.failNext(error, { functionName: 'mod_quiz_process_attempt' });
  await expect(played.save(async () => answers)).rejects.toThrow();
  first.leave();
  expect(await AddonModQuizSync.hasDataToSync(played.quiz.id)).toBe(true);

  // Only the date is faked, 61 seconds ahead, so real timers still run and nothing that waits on
  // them hangs.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 61_000 });
  await AddonModQuiz.processAttemptOnline(played.attempt.id, {}, {}, false, true);
  const second = new AddonModQuizEntrance(PRACTICE, Quizzes.TIMED, site.getId());
  const again = (await second.enter())!;
  // Entering first tries to send the waiting answers. A refusal by the site is swallowed there, so
  // the same attempt comes back, online and with nothing but its summary to show.
  expect([again.attempt.id, again.showsSummaryOnly, again.offline]).toEqual([played.attempt.id, true, false]);
  await again.save(async () => ({}), true);
  second.leave();
  const attempts = await AddonModQuiz.getUserAttempts(played.quiz.id, again.options);
  expect(attempts.at(-1)?.state).toBe('finished');
});
