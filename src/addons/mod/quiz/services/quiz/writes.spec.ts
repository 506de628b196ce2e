/*
 * Checks what becomes of quiz answers when the connection or the app fails around a save. A test
 * starts an attempt on a demo site, lets a request get lost before or after it arrives, and then
 * usually runs the sync and reads the question back from the site. Between failure and sync the
 * answers wait in the outbox table, which the played attempt, the offline service and the sync
 * share. The order of steps carries the meaning: the failure has to be set before the save, and
 * the connection restored before the sync. Warnings returned by the sync show that waiting work
 * gave way to something newer.
 */
import { expect, it, vi } from 'vitest';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { storeRows } from '@/core/classes/waiting-row';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreFile } from '@/core/services/file';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { OUTBOX_TABLE_NAME } from '@/core/services/sync/schema';
import { CoreUtils } from '@/core/services/utils';
import { playConnection } from '@/testing/demo-site';
import { endWhileSending } from '@/testing/sudden-end';
import { findQuiz } from '../../../../../../demo-site/quizzes/quizzes';
import type { DemoSite } from '../../../../../../demo-site/site';
import { AddonModQuizPlayedAttempt } from '../../classes/played-attempt';
import { ADDON_MOD_QUIZ_COMPONENT } from '../../constants';
import { PRACTICE, Quizzes, useQuizzes } from '../../testing';
import type { AddonModQuizAnswers } from '../../types';
import { AddonModQuiz } from '../quiz';
import { AddonModQuizOffline } from '../quiz-offline';
import { AddonModQuizSync } from '../quiz-sync';

/**
 * One way for the app to end in the middle of a request, with what has to be true after the next
 * start and sync.
 */
interface Ending {
  /** Whether the site got what was sent. */
  hasArrived: boolean;
  /**
   * Whether the interrupted request submits the attempt. The answer is then saved beforehand, and
   * the request itself carries none.
   */
  isEnd?: boolean;
  /** What the user does on another device before the app starts again. */
  elsewhere?: { answer?: string; finish?: boolean };
  /** The answer on the site after the next sync, and the state of the attempt. */
  then: [answer: string, state: string];
  /**
   * Whether the sync has to return a warning, which is so where the site has moved on without the
   * waiting work.
   */
  isTold?: boolean;
}

/**
 * What a step in the table of waiting answers works with, between the first failed save and the
 * sync.
 */
interface Sending {
  /**
   * Lets a step cut the connection; it has to be restored before the step ends, because the sync
   * follows.
   */
  demoSite: DemoSite;
  /**
   * Rejects when no answer comes from the site, even if the text has arrived, so steps that expect
   * this ignore the error.
   */
  save(text: string): Promise<void>;
}

/**
 * In the fifth row "top" never arrives and "bottom" is saved elsewhere: the sync keeps "bottom"
 * and warns. In the last row "top" is on the site already and only the submit is lost; as "bottom"
 * came later, the attempt must stay in progress instead of being submitted with an answer the user
 * of this device hasn't seen.
 */
const ENDINGS: Ending[] = [
  { hasArrived: false, then: ['top', 'inprogress'] },
  { hasArrived: true, then: ['top', 'inprogress'] },
  { hasArrived: true, elsewhere: { finish: true }, then: ['top', 'finished'] },
  { hasArrived: false, elsewhere: { finish: true }, then: ['', 'finished'], isTold: true },
  { hasArrived: false, elsewhere: { answer: 'bottom' }, then: ['bottom', 'inprogress'], isTold: true },
  { hasArrived: false, isEnd: true, then: ['top', 'finished'] },
  { hasArrived: true, isEnd: true, then: ['top', 'finished'] },
  { hasArrived: false, isEnd: true, elsewhere: { answer: 'bottom' }, then: ['bottom', 'inprogress'], isTold: true },
];

it.each(ENDINGS)('the app ends while it sends to an attempt: %o', async (ending) => {
  const { hasArrived, isEnd = false, elsewhere, then, isTold = false } = ending;
  const { demoSite, site } = await useQuizzes();
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  const played = new AddonModQuizPlayedAttempt(quiz, attempt, {}, false);
  // The check has to match how far the question has come on the site: 1 in a new attempt, 2 after
  // one saved answer.
  const answer = (text: string, check = 1): AddonModQuizAnswers => ({
    [`q${attempt.uniqueid}:1_answer`]: text,
    [`q${attempt.uniqueid}:1_:sequencecheck`]: String(check),
  });
  // Puts "top" on the site first, so that the interrupted request has nothing but the submit to
  // lose.
  if (isEnd) await played.save(async () => answer('top'));
  await played.readSummary();

  const { left, startAgain } = await endWhileSending(
    { demoSite, site },
    { name: 'mod_quiz_process_attempt', hasArrived },
    async () => played.save(async () => (isEnd ? {} : answer('top')), isEnd),
  );
  // The same is expected whether or not the request arrived: without an answer the device can't
  // tell the difference, so it has to keep the work.
  expect(left).toEqual([OUTBOX_TABLE_NAME]);

  // Goes straight to the site while the app is down, so the change is there before the waiting
  // work is looked at again.
  if (elsewhere) {
    // With isEnd, "top" was saved before, so the next check is 2. In the other row with an answer
    // elsewhere nothing has arrived yet, and it is still 1.
    const data = elsewhere.answer ? answer(elsewhere.answer, isEnd ? 2 : 1) : {};
    await AddonModQuiz.processAttemptOnline(attempt.id, data, {}, elsewhere.finish);
  }
  await startAgain();
  // Empties the list after the start, so that the count below covers only what goes out from the
  // sync onwards.
  demoSite.received.length = 0;
  const { warnings } = await AddonModQuizSync.syncQuiz(quiz);

  const [{ state }] = await AddonModQuiz.getUserAttempts(quiz.id, { readingStrategy: 2 });
  // A finished attempt is read through its review, an open one through the data of its first page.
  const { questions } =
    state === 'finished'
      ? await AddonModQuiz.getAttemptReview(attempt.id)
      : await AddonModQuiz.getAttemptData(attempt.id, 0, {}, { readingStrategy: 2 });
  const shown = /_answer"[^>]* value="([^"]*)"/.exec(questions[0].html)?.[1] ?? '';
  // Nothing may wait any longer in any row, also where the work was given up with a warning;
  // otherwise the next sync would meet it again.
  expect([[shown, state], warnings.length > 0, await AddonModQuizSync.hasDataToSync(quiz.id)]).toEqual([
    then,
    isTold,
    false,
  ]);
  // Only the first row has neither arrived, nor submits, nor warns, so only there "top" goes out
  // once more. With hasArrived a second sending would be a duplicate, and with isEnd "top" went
  // out before the list was emptied.
  const sent = demoSite.received.filter(({ params }) => JSON.stringify(params).includes('top'));
  expect([sent.length, await CoreRefusedWork.getAll()]).toEqual([hasArrived || isEnd || isTold ? 0 : 1, []]);
});

it('what somebody was typing when the app ended reaches the site, which still takes what he types elsewhere', async () => {
  const { site } = await useQuizzes();
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  const answer = (text: string): AddonModQuizAnswers => ({
    [`q${attempt.uniqueid}:1_answer`]: text,
    [`q${attempt.uniqueid}:1_:sequencecheck`]: '1',
  });
  const read = async (): Promise<string> =>
    (await AddonModQuiz.getAttemptData(attempt.id, 0, {}, { readingStrategy: 2 })).questions[0].html;
  // Two stages of the same typing: the later "top" has to take the place of "to".
  for (const text of ['to', 'top']) {
    const typed = { quiz, attempt, preflightData: {}, answers: Promise.resolve(answer(text)), siteId: site.getId() };
    // Goes on as soon as keepTyped calls its last argument. The promise passed before it never
    // settles, as if the app ended before anything further could happen, so the call itself isn't
    // awaited.
    await new Promise<void>((forgetOlder) => {
      void AddonModQuiz.keepTyped(typed, new Promise(() => undefined), forgetOlder);
    });
  }
  // Has no condition, so it changes each row in the outbox. Together with the migration it takes
  // the place of a real restart.
  await site.getDb().updateRecords(OUTBOX_TABLE_NAME, { run: 1 });
  await CoreSites.migrateSiteSchemas(site);
  expect((await AddonModQuizSync.syncQuiz(quiz)).warnings).toEqual([]);
  expect(await read()).toContain('value="top"');

  // The check is still 1 although "top" has arrived. After an ordinary save it would be 2, so text
  // that was merely typed must not count as one.
  await AddonModQuiz.processAttemptOnline(attempt.id, answer('bottom'), {});
  expect(await read()).toContain('value="bottom"');
});

// Each row gives the end of the title, what happens after "top" has failed to arrive, the answer
// expected on the site after the sync, and how many attempts wait before it.
it.each<[string, (sending: Sending) => Promise<unknown>, string, number]>([
  ['until later ones arrive', ({ save }) => save('bottom'), 'bottom', 0],
  ['and is sent when the user has left', async () => undefined, 'top', 1],
  [
    'and goes on after what had arrived without an answer',
    async ({ save, demoSite }) => {
      // The site gets "bottom" but its answer is lost, so the save rejects and the device can't
      // know that it arrived.
      demoSite.breaksAfter = 'mod_quiz_process_attempt';
      await CoreUtils.ignoreErrors(save('bottom'));
      await CoreUtils.wait(1000); // the device notes the second
      // Fails too, as the connection is restored only afterwards. This newest text has to win over
      // both "top" and "bottom".
      await CoreUtils.ignoreErrors(save('both'));
      demoSite.offline = false;
    },
    'both',
    1,
  ],
  [
    'also when the site has had the page before',
    async ({ save, demoSite }) => {
      // Arrives and clears the waiting "top", as in the first row, so that "both" is the only text
      // left to wait.
      await save('bottom');
      demoSite.offline = true;
      await CoreUtils.ignoreErrors(save('both'));
      demoSite.offline = false;
    },
    'both',
    1,
  ],
])('what does not arrive at an attempt waits %s', async (_, goOn, then, waiting) => {
  const { demoSite } = await useQuizzes();
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  const played = new AddonModQuizPlayedAttempt(quiz, attempt, {}, false);
  const save = (text: string): Promise<void> =>
    played.save(async () => ({
      [`q${attempt.uniqueid}:1_answer`]: text,
      [`q${attempt.uniqueid}:1_:sequencecheck`]: '1',
    }));
  demoSite.offline = true;
  await expect(save('top')).rejects.toThrow();
  demoSite.offline = false;
  await goOn({ demoSite, save });
  // Counts attempts, not saves: where "top" and later "both" fail, the number is still 1.
  expect(await AddonModQuizOffline.getAllAttempts()).toHaveLength(waiting);

  expect((await AddonModQuizSync.syncQuiz(quiz)).warnings).toEqual([]);
  const { questions } = await AddonModQuiz.getAttemptData(attempt.id, 0, {}, { readingStrategy: 2 });
  expect(questions[0].html).toContain(`value="${then}"`);
});

it('what does not arrive gives way to a newer answer, also on a page that was sent before and read since', async () => {
  const { demoSite } = await useQuizzes();
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  /** With a second question, which nobody answers. */
  const answer = (text: string, check: number): AddonModQuizAnswers => ({
    [`q${attempt.uniqueid}:1_answer`]: text,
    [`q${attempt.uniqueid}:1_:sequencecheck`]: String(check),
    [`q${attempt.uniqueid}:2_:sequencecheck`]: '1',
  });
  const played = new AddonModQuizPlayedAttempt(quiz, attempt, {}, false);
  await played.save(async () => answer('top', 1));
  // in another quiz, he leaves the first question open
  const { id, uniqueid } = await AddonModQuiz.startAttempt(
    (await AddonModQuiz.getQuiz(PRACTICE, Quizzes.FORWARD)).id,
    {},
  );
  // Touches an attempt in another quiz between the two saves, which must not disturb what is known
  // about the first.
  await AddonModQuiz.processAttemptOnline(id, { [`q${uniqueid}:1_answer`]: '' }, {});
  demoSite.offline = true;
  await expect(played.save(async () => answer('both', 2))).rejects.toThrow();
  demoSite.offline = false;
  // Bypasses the played attempt, so "both" goes on waiting on the device. Both texts carry check
  // 2, but only "bottom" reaches the site in time.
  await AddonModQuiz.processAttemptOnline(attempt.id, answer('bottom', 2), {});

  // One warning for the page, although its answers cover two questions.
  expect((await AddonModQuizSync.syncQuiz(quiz)).warnings).toHaveLength(1);
  const { questions } = await AddonModQuiz.getAttemptData(attempt.id, 0, {}, { readingStrategy: 2 });
  expect(questions[0].html).toContain('value="bottom"');
});

it('what does not arrive at a quiz without a way back is sent, also when the site has gone on to the next page', async () => {
  const { demoSite } = await useQuizzes();
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.FORWARD);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  // Makes a new played attempt for each save, so the second can't lean on anything the first
  // object remembers.
  const save = (text: string): Promise<void> =>
    new AddonModQuizPlayedAttempt(quiz, attempt, {}, false).save(async () => ({
      [`q${attempt.uniqueid}:1_answer`]: text,
      [`q${attempt.uniqueid}:1_:sequencecheck`]: '1',
    }));
  await save('top');
  // Moves the site on to the next page while the device still has the first one open.
  await AddonModQuiz.logViewAttempt(attempt.id, 1);
  demoSite.offline = true;
  await expect(save('bottom')).rejects.toThrow(); // as the next page has not come
  demoSite.offline = false;
  expect((await AddonModQuizSync.syncQuiz(quiz)).warnings).toEqual([]);
  // Read from the summary instead of the first page, since this quiz doesn't let an attempt go
  // back.
  const [{ html }] = await AddonModQuiz.getAttemptSummary(attempt.id, {}, { readingStrategy: 2 });
  expect(html).toContain('value="bottom"');
});

it.each([true, false])(
  'a save that fails late brings back no older answers (the newer one arrives: %s)',
  async (arrives) => {
    const { demoSite, site } = await useQuizzes();
    const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
    const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
    const answer = (text: string): AddonModQuizAnswers => ({
      [`q${attempt.uniqueid}:1_answer`]: text,
      [`q${attempt.uniqueid}:1_:sequencecheck`]: '1',
    });
    // Replaced by the real reject function once the sending below begins; calling it earlier would
    // do nothing.
    let fail: (error: Error) => void = () => undefined;
    const saving = AddonModQuiz.keepWhile(
      { quiz, attempt, preflightData: {}, answers: Promise.resolve(answer('top')), siteId: site.getId() },
      () => new Promise((_, reject) => (fail = reject)),
    );
    // The older answers have to be in the outbox before the newer save starts, or the test
    // wouldn't show which of them wins.
    await vi.waitFor(async () => expect(await site.getDb().countRecords(OUTBOX_TABLE_NAME)).toBe(1));

    // When the newer save fails as well, "bottom" waits in the outbox itself, and the sync has to
    // bring it to the site.
    demoSite.offline = !arrives;
    await CoreUtils.ignoreErrors(
      new AddonModQuizPlayedAttempt(quiz, attempt, {}, false).save(async () => answer('bottom')),
    );
    // The older sending fails only now, after the newer save is over. Putting "top" back at this
    // point would overwrite "bottom".
    fail(new CoreNetworkError());
    await expect(saving).rejects.toThrow();

    demoSite.offline = false;
    expect((await AddonModQuizSync.syncQuiz(quiz)).warnings).toEqual([]);
    const { questions } = await AddonModQuiz.getAttemptData(attempt.id, 0, {}, { readingStrategy: 2 });
    expect(questions[0].html).toContain('value="bottom"');
  },
);

it.each(['wifi', 'none'] as const)(
  'files that have not arrived go on waiting when only a text is saved (%s)',
  async (line) => {
    await useQuizzes();
    const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
    const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
    const name = (field: string): string => `q${attempt.uniqueid}:1_${field}`;
    const files = { [name('attachments_offline')]: '{"online":[],"offline":1}' };
    const text = (answer: string): AddonModQuizAnswers => ({ [name('answer')]: answer, [name(':sequencecheck')]: '1' });
    playConnection('none');
    await expect(
      new AddonModQuizPlayedAttempt(quiz, attempt, {}, false).save(async () => ({ ...text('top'), ...files })),
    ).rejects.toThrow();
    playConnection(line);
    await CoreUtils.ignoreErrors(AddonModQuiz.saveAttempt(quiz, attempt, text('bottom'), {}));
    const rows = await AddonModQuizOffline.getAttemptAnswers(attempt.id);
    // The text is replaced by "bottom" and the field for the files stays as it was, whether or not
    // there is a connection.
    expect(Object.fromEntries(rows.map((row) => [row.name, row.value]))).toEqual({ ...text('bottom'), ...files });
  },
);

it('an essay with files is no refused one when only the site knows that it has arrived', async () => {
  const { demoSite } = await useQuizzes();
  // Has to come before the quiz is read and the attempt started, so that both are made with the
  // essay as the only question.
  findQuiz(demoSite, ({ id }) => id === Quizzes.SEVERAL_PAGES).pages = [['report']];
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  const name = (field: string): string => `q${attempt.uniqueid}:1_${field}`;
  const files = { [name('attachments_offline')]: '{"online":[],"offline":0}' };
  demoSite.breaksAfter = 'mod_quiz_process_attempt';
  // The callback is asked for answers with a flag: the field for offline files is added only to
  // the copy for the device, so that copy differs from what the site received.
  await expect(
    new AddonModQuizPlayedAttempt(quiz, attempt, {}, false).save(async (forDevice) => ({
      [name('answer')]: 'top',
      [name('answer:itemid')]: '77',
      [name(':sequencecheck')]: '1',
      ...(forDevice && files),
    })),
  ).rejects.toThrow();
  demoSite.offline = false;
  // The difference in that field must not make the sync take the arrived essay for a refused one.
  expect(await AddonModQuizSync.syncQuiz(quiz)).toMatchObject({ warnings: [], updated: true });
});

it('an essay that waits is sent with its files, also when the app has started without an open account', async () => {
  const { demoSite, site } = await useQuizzes();
  findQuiz(demoSite, ({ id }) => id === Quizzes.OFFLINE).pages = [['report']];
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.OFFLINE);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, { confirmdatasaved: '1' });
  const answers = Object.entries({ answer: 'top', attachments_offline: '{"offline":1}', ':sequencecheck': '1' });
  const named = Object.fromEntries(answers.map(([field, value]) => [`q${attempt.uniqueid}:1_${field}`, value]));
  // The file has to lie in the folder that belongs to this question, as the stored answers only
  // say that there is one.
  const folder = CoreQuestion.getQuestionFolder('essay', ADDON_MOD_QUIZ_COMPONENT, `${Quizzes.OFFLINE}_1_1`);
  await CoreFile.writeFile(`${folder}/arch.txt`, 'An arch');
  await storeRows(await AddonModQuizOffline.toRows(quiz, attempt, named, true, site.getId()));
  // From here on no account is open, so the sync has to find the site by itself and the review
  // below names it explicitly.
  await CoreSites.logout();

  await AddonModQuizSync.syncAllQuizzes();
  const { questions } = await AddonModQuiz.getAttemptReview(attempt.id, { siteId: site.getId() });
  expect(questions[0].responsefileareas).toMatchObject([{ files: [{ filename: 'arch.txt' }] }]);
});

it('an attempt that has ended without an answer of the site is over in its list, too', async () => {
  const { demoSite } = await useQuizzes();
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.FORWARD);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  // Loads the list while the attempt is still open, so that there is an older state which could
  // wrongly be shown later.
  await AddonModQuiz.getUserAttempts(quiz.id);
  demoSite.breaksAfter = 'mod_quiz_process_attempt';
  await expect(AddonModQuiz.processAttempt(quiz, attempt, {}, {}, true)).rejects.toThrow();
  demoSite.offline = false;
  // Asks without a reading strategy, unlike the other tests, so a list kept from before the submit
  // would show up here.
  expect(await AddonModQuiz.getUserAttempts(quiz.id)).toMatchObject([{ state: 'finished' }]);
});
