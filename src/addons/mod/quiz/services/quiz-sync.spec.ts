/*
 * Plays a quiz attempt against a demo site: answers are stored on the device, sent by the sync,
 * and then compared with what the site holds and what still waits. Before a test begins, the quiz
 * is downloaded and its newest attempt put into variables that the helpers share, so a helper acts
 * on whichever attempt is set when it is called. The tests cover lost connections, replies that
 * get lost, answers given elsewhere, attempts finished or given up by the site, a deleted quiz,
 * background syncs and an app that is killed while it saves.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreFile } from '@/core/services/file';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreEvents } from '@/core/singletons/events';
import { playConnection } from '@/testing/demo-site';
import { findAttempt } from '../../../../../demo-site/quizzes/attempts';
import type { DemoSite } from '../../../../../demo-site/site';
import { GREETING } from '../../../../../demo-site/text-filter';
import { ADDON_MOD_QUIZ_AUTO_SYNCED, ADDON_MOD_QUIZ_COMPONENT } from '../constants';
import { PRACTICE, Quizzes, useQuizzes } from '../testing';
import type { AddonModQuizAnswers, AddonModQuizAttemptWSData, AddonModQuizQuizWSData } from '../types';
import { AddonModQuizPrefetchHandler, AddonModQuizPrefetchHandlerService } from './handlers/prefetch';
import { AddonModQuiz } from './quiz';
import { AddonModQuizOffline } from './quiz-offline';
import { AddonModQuizSync } from './quiz-sync';
import { setSent } from './quiz-sync/sent-answers';

const PREFLIGHT = { confirmdatasaved: '1' };

/**
 * Filled anew before a test begins. Some tests set `quiz` or `attempt` to another one halfway, and
 * from then on the helpers below build field names and calls for that one.
 */
let demoSite: DemoSite, site: CoreSite, quiz: AddonModQuizQuizWSData, attempt: AddonModQuizAttemptWSData;

/** Downloads the quiz for the train, with which an attempt begins. */
beforeEach(async () => {
  // The parentheses are needed: a line that begins with a brace would be read as a block, not as
  // an assignment to the variables above.
  ({ demoSite, site } = await useQuizzes());
  const module = await CoreCourse.getModule(Quizzes.OFFLINE, PRACTICE);
  await AddonModQuizPrefetchHandler.prefetch(module, PRACTICE, false);
  quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.OFFLINE);
  attempt = (await AddonModQuiz.getUserAttempts(quiz.id)).at(-1)!;
  // The download has made calls of its own. They are dropped here so that `received` counts from
  // zero.
  demoSite.received.length = 0;
});

/** What the form of a page holds after somebody has written something into it. */
const answers = (texts: Record<number, string>, sequenceCheck = 1): AddonModQuizAnswers =>
  Object.fromEntries(
    Object.entries(texts).flatMap(([slot, text]) => [
      [`q${attempt.uniqueid}:${slot}_answer`, text],
      [`q${attempt.uniqueid}:${slot}_:sequencecheck`, String(sequenceCheck)],
    ]),
  );
/**
 * The answers carry sequence check 1, whatever has reached the site since. With no texts the form
 * is empty, so a call with `{}` and `finish` marks the attempt as finished and leaves the answers
 * that are already stored.
 */
const answerOffline = (texts: Record<number, string>, finish = false): Promise<void> =>
  AddonModQuiz.processAttempt(quiz, attempt, answers(texts), PREFLIGHT, finish, false, true);
/**
 * Rows of sequence checks are left out, and the values are sorted because the order of the rows
 * does not matter here. The slots are lost by this, so tests tell answers apart by their texts.
 */
const stored = async (): Promise<(string | null)[]> =>
  (await AddonModQuizOffline.getAttemptAnswers(attempt.id))
    .filter(({ name }) => name.endsWith('_answer'))
    .map(({ value }) => value)
    .sort();
const received = (name: string): number => demoSite.received.filter((call) => call.name === name).length;
/** What the site knows, by slot. */
async function known(): Promise<string[]> {
  const questions = await AddonModQuiz.getAllQuestionsData(quiz, attempt, PREFLIGHT, { readingStrategy: 2 });
  // An empty field gives an empty string, while a question without such an input gives "?". Keys
  // that are whole numbers come in ascending order, so the first text belongs to the lowest slot.
  return Object.values(questions).map(({ html }) => /_answer"[^>]* value="([^"]*)"/.exec(html)?.[1] ?? '?');
}

describe('an attempt without a line', () => {
  it('reaches the site, each answer once', async () => {
    playConnection('none');
    await answerOffline({ 1: 'top', 2: 'pulling' });
    await answerOffline({ 1: 'bottom', 2: 'pulling' });
    // The site has heard of nothing yet, so the two "complete" come from the states that were
    // stored on the device with the answers.
    expect(
      (await AddonModQuiz.getAttemptSummary(attempt.id, PREFLIGHT, { loadLocal: true })).map(({ state }) => state),
    ).toEqual(['complete', 'complete', 'todo', 'todo', 'todo']);
    await expect(AddonModQuizSync.syncQuiz(quiz)).rejects.toThrow('Cannot connect');

    playConnection('wifi');
    expect(await AddonModQuizSync.syncQuiz(quiz)).toEqual({ warnings: [], attemptFinished: false, updated: true });
    // Two saves lead to one call, as the second save replaced the first: "bottom" arrives, "top"
    // does not, and nothing is left waiting.
    expect([received('mod_quiz_process_attempt'), await known(), await stored()]).toEqual([
      1,
      ['bottom', 'pulling', '', '', ''],
      [],
    ]);
    expect(await AddonModQuizSync.syncQuiz(quiz)).toEqual({ warnings: [], attemptFinished: false, updated: false });

    await answerOffline({ 4: 'keystone' }); // on pages that were downloaded again
    await answerOffline({}, true);
    expect(await AddonModQuizSync.syncQuiz(quiz)).toEqual({ warnings: [], attemptFinished: true, updated: true });
    expect((await AddonModQuiz.getAttemptReview(attempt.id)).attempt.sumgrades).toBe(3);
  });

  it('goes on with what the site has got, also when its pages can’t be downloaded again', async () => {
    await answerOffline({ 1: 'top' });
    // The answers get through, but refreshing the pages fails afterwards. The sync must still
    // succeed, and the pages on the device must show what was sent.
    vi.spyOn(TestBed.inject(AddonModQuizPrefetchHandlerService), 'download').mockRejectedValue(new CoreNetworkError());
    await AddonModQuizSync.syncQuiz(quiz);
    const { questions } = await AddonModQuiz.getAttemptData(attempt.id, 0, PREFLIGHT, { readingStrategy: 1 });
    expect(questions[0].html).toContain('value="top"');

    playConnection('none');
    expect((await AddonModQuiz.getAttemptData(attempt.id, 1, PREFLIGHT)).questions).not.toEqual([]);
    expect(await AddonModQuiz.getAttemptSummary(attempt.id, PREFLIGHT)).not.toEqual([]);
  });

  it('does not count as synchronised because the quiz was opened', async () => {
    const before = await AddonModQuizSync.getSyncTime(quiz.id);
    // Moves the clock on by ten minutes, so that a sync that counts can be told from one that does
    // not. Without a connection and with nothing to send, the sync resolves but must leave the old
    // time.
    vi.spyOn(Date, 'now').mockReturnValue(before + 600_000);
    playConnection('none');
    await AddonModQuizSync.syncQuiz(quiz);
    expect(await AddonModQuizSync.getSyncTime(quiz.id)).toBe(before);
    playConnection('wifi');
    await AddonModQuizSync.syncQuiz(quiz);
    expect(await AddonModQuizSync.getSyncTime(quiz.id)).toBe(before + 600_000);
  });

  // The second form has a field without a slot, which is sorted under -1 and so matches no
  // question. Neither form changes an answer, yet the wish to finish must be stored and sent.
  it.each([
    ['nothing new', {}],
    ['only a field that belongs to no question', { 'ion-cb-0': 'on' }],
  ])('is submitted even with %s in it', async (_, fields) => {
    await AddonModQuiz.processAttempt(quiz, attempt, fields, PREFLIGHT, true, false, true);
    expect(await AddonModQuizSync.syncQuiz(quiz)).toMatchObject({ attemptFinished: true, updated: true });
  });

  it('is told apart from what the site has got without saying so', async () => {
    await answerOffline({ 1: 'top' });
    // The site handles this call, but the connection breaks before the reply arrives. It stays
    // broken until `offline` is set back, so the app can't know whether "top" was received.
    demoSite.breaksAfter = 'mod_quiz_process_attempt';
    await expect(AddonModQuizSync.syncQuiz(quiz)).rejects.toThrow();
    demoSite.offline = false;
    expect(await stored()).toEqual(['top']);

    await answerOffline({ 1: 'bottom' }); // still with the old sequence check
    // The site has moved on from sequence check 1 because of the app's own "top". The sync has to
    // recognise that, and send "bottom" instead of giving way as it would to an answer from
    // elsewhere.
    expect(await AddonModQuizSync.syncQuiz(quiz)).toEqual({ warnings: [], attemptFinished: false, updated: true });
    expect(await known()).toEqual(['bottom', '', '', '', '']);

    await answerOffline({}, true);
    demoSite.breaksAfter = 'mod_quiz_process_attempt';
    await expect(AddonModQuizSync.syncQuiz(quiz)).rejects.toThrow();
    demoSite.offline = false;
    expect(await AddonModQuizSync.syncQuiz(quiz)).toEqual({ warnings: [], attemptFinished: true, updated: true });
  });

  it('does not wait for ever because a later one has begun', async () => {
    await answerOffline({ 1: 'top' }, true);
    demoSite.breaksAfter = 'mod_quiz_process_attempt';
    await expect(AddonModQuizSync.syncQuiz(quiz)).rejects.toThrow();
    demoSite.offline = false;
    attempt = await AddonModQuiz.startAttempt(quiz.id, PREFLIGHT);
    await answerOffline({ 1: 'bottom' });
    // Makes the sending of the new attempt fail. The first attempt, which had arrived without a
    // reply, must be cleared away all the same, so the new one alone is left.
    demoSite.failNext('dberror', { functionName: 'mod_quiz_process_attempt' });
    await expect(AddonModQuizSync.syncQuiz(quiz)).rejects.toMatchObject({ errorcode: 'dberror' });
    expect((await AddonModQuizOffline.getAllAttempts()).map(({ id }) => id)).toEqual([attempt.id]);
  });

  it('goes on without answers to questions that were answered elsewhere meanwhile', async () => {
    await AddonModQuiz.processAttemptOnline(attempt.id, answers({ 1: 'elsewhere' }), PREFLIGHT);
    await answerOffline({ 1: 'top', 2: 'pulling' }, true);
    demoSite.failNext('dberror', { functionName: 'mod_quiz_process_attempt' });
    // The first sync breaks off after the clash over question 1. The next one must still know of
    // it: "pulling" is sent, "elsewhere" stays, and the attempt is left open with a warning.
    await expect(AddonModQuizSync.syncQuiz(quiz)).rejects.toMatchObject({ errorcode: 'dberror' });

    const { warnings, attemptFinished } = await AddonModQuizSync.syncQuiz(quiz); // the attempt is still not submitted
    expect([warnings, attemptFinished, await known()]).toEqual([
      [expect.stringContaining('was not finished')],
      false,
      ['elsewhere', 'pulling', '', '', ''],
    ]);
  });

  it.each([
    ['gives way to newer answers from elsewhere', 'top', 'elsewhere'],
    ['takes the place of those from elsewhere when it was changed after them', 'bottom', 'bottom'],
  ])('%s, also on pages that came meanwhile', async (_, text, expected) => {
    // "top" waits with check 1, then the page comes with check 2. Saving "top" again changes
    // nothing, so `keepSequenceChecks` puts back 1 and the answer gives way. "bottom" is a change,
    // so it keeps 2 and wins.
    await answerOffline({ 1: 'top' });
    await AddonModQuiz.processAttemptOnline(attempt.id, answers({ 1: 'elsewhere' }), PREFLIGHT);
    const onNewPage = answers({ 1: text }, 2);
    await AddonModQuiz.processAttempt(quiz, attempt, onNewPage, PREFLIGHT, false, false, true);
    await AddonModQuizSync.syncQuiz(quiz);
    expect((await known())[0]).toBe(expected);
  });

  it.each([
    ['', false],
    [', also when its end was sent before, and got lost', true],
  ])('is dropped when it was finished elsewhere%s', async (_, isLost) => {
    const essay = { ...answers({ 1: '<p>top</p>' }), [`q${attempt.uniqueid}:1_answerformat`]: '1' };
    await AddonModQuiz.processAttempt(quiz, attempt, essay, PREFLIGHT, isLost, false, true);
    // Records the end as sent, as if its reply had got lost. Even so, an end that came from
    // elsewhere must not be reported as the app's own.
    if (isLost) await setSent(attempt.id, { versions: [essay], end: { 1: 1 } }, site.getId());
    await AddonModQuiz.processAttemptOnline(attempt.id, {}, PREFLIGHT, true);
    const result = await AddonModQuizSync.syncQuiz(quiz);
    expect([result, await AddonModQuizSync.hasDataToSync(quiz.id)]).toEqual([
      { warnings: [expect.stringContaining('already finished')], attemptFinished: false, updated: true },
      false,
    ]);
    // The refused essay is kept for the user as plain text, without its tags, under the same
    // warning that the sync returned.
    expect(await CoreRefusedWork.getAll()).toMatchObject([
      { warning: result.warnings[0], text: 'For the train & the bus\n\ntop' },
    ]);
  });

  it('is not taken for finished when its end got lost and the site has given it up, also where nobody sees reviews', async () => {
    await answerOffline({ 1: 'top' }, true);
    await setSent(attempt.id, { versions: [], end: { 1: 1 } }, site.getId());
    findAttempt(demoSite, attempt.id, () => true).state = 'abandoned';
    demoSite.missingFunctions.add('mod_quiz_get_attempt_review');
    // The app has to read the site's functions again to notice that reviews are gone. So the sync
    // must find out about the abandoned attempt without a review.
    await CoreSites.updateSiteInfo(site.getId());
    expect(await AddonModQuizSync.syncQuiz(quiz)).toMatchObject({
      warnings: [expect.stringContaining('already finished')],
      attemptFinished: false,
    });
  });

  it('is known to have arrived also with an essay in several languages', async () => {
    quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.EVERY_TYPE);
    attempt = await AddonModQuiz.startAttempt(quiz.id, {});
    const questions = await AddonModQuiz.getAllQuestionsData(quiz, attempt, {});
    const { slot } = Object.values(questions).find(({ type }) => type === 'essay')!;
    await answerOffline({ [slot]: GREETING }, true);
    // The essay and the end arrive, but the reply is lost. The next sync must recognise this text
    // as its own, or it would warn instead of reporting the attempt as finished.
    demoSite.breaksAfter = 'mod_quiz_process_attempt';
    await expect(AddonModQuizSync.syncQuiz(quiz)).rejects.toThrow();
    demoSite.offline = false;
    expect(await AddonModQuizSync.syncQuiz(quiz)).toEqual({ warnings: [], attemptFinished: true, updated: true });
  });

  it('leaves the user the files of his essays when the quiz was deleted', async () => {
    const essay = { ...answers({ 1: '<p>top</p>' }), [`q${attempt.uniqueid}:1_answerformat`]: '1' };
    await AddonModQuiz.processAttempt(quiz, attempt, essay, PREFLIGHT, false, false, true);
    const folder = CoreQuestion.getQuestionFolder('essay', ADDON_MOD_QUIZ_COMPONENT, `${quiz.coursemodule}_1_1`);
    // The file is put straight into the folder of the question, and the stored essay has no value
    // that names it. It must be handed over with the text nevertheless.
    await CoreFile.writeFile(`${folder}/plan.txt`, 'of the bridge');
    const { section, module } = demoSite.module(quiz.coursemodule);
    section.modules.splice(section.modules.indexOf(module), 1);
    await AddonModQuiz.invalidateQuizData(PRACTICE); // the list is read again before the quiz is missed
    await AddonModQuizSync.syncAllQuizzes(site.getId(), true);
    const [{ text, files }] = await CoreRefusedWork.getAll();
    expect([text, files.map(({ name }) => name)]).toEqual(['top', ['plan.txt']]);
  });

  it('is sent in the background, but not while somebody works on it', async () => {
    const told = vi.fn();
    CoreEvents.on(ADDON_MOD_QUIZ_AUTO_SYNCED, told, site.getId());
    await answerOffline({ 1: 'top' });
    CoreSync.blockOperation(ADDON_MOD_QUIZ_COMPONENT, quiz.id);
    await AddonModQuizSync.syncAllQuizzes(undefined, true);
    expect([told.mock.calls.length, await stored()]).toEqual([0, ['top']]);

    CoreSync.unblockOperation(ADDON_MOD_QUIZ_COMPONENT, quiz.id);
    // what the last sync has seen can wait
    await AddonModQuizSync.setSyncTime(quiz.id);
    await AddonModQuizSync.syncAllQuizzes();
    // The spy is not reset between the steps, so the single call expected at the end also proves
    // that the blocked sync and this one told nobody.
    expect(told).not.toHaveBeenCalled();
    // the download has just synced the quiz, but had nothing to send, so this must not wait
    await AddonModQuizSync.setSyncTime(quiz.id, undefined, Date.now() - 60_000);
    await AddonModQuizSync.syncAllQuizzes();
    expect(told).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({ quizId: quiz.id, attemptFinished: false, warnings: [] }),
    );
  });

  it('loses no answer when the app is killed in the middle of the next save', async () => {
    const db = site.getDb();
    const { execute, executeBatch } = db;
    // `steps` is the number of writes that succeed before the app dies: none in the first round,
    // one more in the next. The loop ends with the first round in which no write was refused, so
    // every point of the save has been tried.
    for (let steps = 0, isKilled = true; isKilled; steps++) {
      await answerOffline({ 1: 'old', 2: 'old' });
      let left = steps;
      isKilled = false;
      const dieInTime = <T extends (...args: never[]) => unknown>(run: T) =>
        ((...args: Parameters<T>) => {
          const isWrite = !String(args[0]).startsWith('SELECT');
          // Reads pass without being counted. Once the count is used up, all later writes fail
          // too, as nothing more would be stored after the app has ended.
          if (isWrite && left-- <= 0) {
            isKilled = true;
            return Promise.reject(new Error('Killed'));
          }
          return run.apply(db, args);
        }) as unknown as T;
      Object.assign(db, { execute: dieInTime(execute), executeBatch: dieInTime(executeBatch) });
      // A save may resolve although a write was refused, because `saveAnswers` just logs a failure
      // to store a question's state. That is why this is kept apart from `isKilled`.
      const isShown = await answerOffline({ 1: 'new', 2: 'new' }).then(
        () => true,
        () => false,
      );
      Object.assign(db, { execute, executeBatch });
      const found = await stored();
      expect(found).toHaveLength(2);
      // A save that succeeded must have left two new answers. After one that failed, old and new
      // may be mixed, but neither answer may be missing or stored twice.
      expect(
        found.every((value) => value === 'new' || (!isShown && value === 'old')),
        `${steps} steps: ${found.join()}`,
      ).toBe(true);
    }
  });
});
