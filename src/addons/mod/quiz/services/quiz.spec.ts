/*
 * Checks the quiz service from two sides. The first group feeds small handmade records to the
 * rules about grades, due dates and pages, and compares the results with numbers worked out by
 * hand. The second group reads, starts and finishes attempts against a demo site, and looks at the
 * answers, the error codes and the requests that the site received. In both groups useQuizzes runs
 * before each test.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import { CoreSites } from '@/core/services/sites';
import { AddonModQuizAttemptStates as States } from '../constants';
import { PRACTICE, Quizzes, useQuizzes } from '../testing';
import type { AddonModQuizAttemptWSData, AddonModQuizQuizWSData } from '../types';
import { AddonModQuiz } from './quiz';
import { AddonModQuizOffline } from './quiz-offline';

/**
 * With these values a mark is worth half a point of the grade (10 / 20). The tests override just
 * the fields they are about.
 */
const quiz = (more: Partial<AddonModQuizQuizWSData> = {}): AddonModQuizQuizWSData => ({
  id: 1,
  course: 2,
  coursemodule: 3,
  name: 'Beams',
  grade: 10,
  sumgrades: 20,
  decimalpoints: 2,
  ...more,
});
const attempt = (state: States, more: Partial<AddonModQuizAttemptWSData> = {}): AddonModQuizAttemptWSData => ({
  id: 9,
  state,
  ...more,
});

describe('the rules of a quiz', () => {
  beforeEach(async () => {
    await useQuizzes();
  });

  // 5 marks give 5 * 10 / 20 = 2.5, and 1 mark of 3 gives 3.333…, cut to the decimals in force. A
  // questiondecimalpoints of -1 falls back to decimalpoints, here 3. A sum of 0.000001 is below
  // the smallest grade, so the result is 0 and not 50 million.
  it.each([
    [5, {}, false, '2.5'],
    ['5', {}, false, '2.5'],
    [null, {}, true, undefined],
    [5, { sumgrades: 0.000001 }, false, '0'],
    [1, { sumgrades: 3 }, true, '3.33'],
    [1, { sumgrades: 3, questiondecimalpoints: -1, decimalpoints: 3 }, 'question' as const, '3.333'],
    [1, { sumgrades: 3, questiondecimalpoints: 0 }, 'question' as const, '3'],
  ])('makes a grade of marks: %s of %o', (marks, more, format, grade) => {
    expect(AddonModQuiz.rescaleGrade(marks, quiz(more), format)).toBe(grade);
  });

  // -1 stands for a missing grade just as null does, while 0 is a real grade and has to be shown.
  it('tells grades from none', () => {
    expect([undefined, null, -1, NaN, 0].map((grade) => AddonModQuiz.formatGrade(grade, 2))).toEqual([
      ...Array<string>(4).fill('Not yet graded'),
      '0',
    ]);
  });

  // Start plus time limit would be 1600, so the closing time of 1200 comes first. An overdue
  // attempt gets the 60 seconds of grace on top. The times of the records are in seconds, the
  // result is in milliseconds.
  it.each([
    [States.IN_PROGRESS, 1200_000],
    [States.OVERDUE, 1260_000],
    [States.FINISHED, 0],
  ])('knows until when an attempt that is %s can be submitted', (state, due) => {
    const timed = quiz({ timelimit: 600, timeclose: 1200, graceperiod: 60 });
    expect(AddonModQuiz.getAttemptDueDate(timed, attempt(state, { timestart: 1000 }))).toBe(due);
  });

  // A 0 ends a page, so a layout without one has no pages. In the second layout slots 3 and 4
  // share page 1, which is listed once.
  it('finds the pages of questions', () => {
    expect(['1,2,0,3,0', '1,2', ''].map(AddonModQuiz.getPagesFromLayout)).toEqual([[0, 1], [], []]);
    expect(AddonModQuiz.getPagesFromLayoutAndQuestions('1,2,0,3,4,0,5,0', { 3: 0, 4: 0, 5: 0 })).toEqual([1, 2]);
  });
});

describe('the site and the app', () => {
  let demoSite: DemoSite;
  beforeEach(async () => {
    ({ demoSite } = await useQuizzes());
  });

  it('agree on an attempt from its start to its review', async () => {
    const found = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
    const started = await AddonModQuiz.startAttempt(found.id, {});
    const pages = await AddonModQuiz.getAllQuestionsData(found, started, {});
    expect(Object.keys(pages)).toEqual(['1', '2', '3', '4', '5']);
    // The attempt still goes on here, so the site refuses its review. The same call works below,
    // once the attempt is finished.
    await expect(AddonModQuiz.getAttemptReview(started.id)).rejects.toMatchObject({ errorcode: 'attemptclosed' });

    expect(await AddonModQuiz.processAttemptOnline(started.id, {}, {}, true)).toBe('finished');
    const review = await AddonModQuiz.getAttemptReview(started.id);
    // No answers were sent, so the marks add up to 0, but the review still has all five slots.
    expect(review).toMatchObject({
      attempt: { id: started.id, sumgrades: 0 },
      questions: [{ slot: 1 }, { slot: 2 }, { slot: 3 }, { slot: 4 }, { slot: 5 }],
    });
    await expect(AddonModQuiz.getQuiz(PRACTICE, 1)).rejects.toThrow('This activity was not found');
  });

  it('keep the answers of an offline attempt also when its user was logged out meanwhile', async () => {
    const found = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.SEVERAL_PAGES);
    const started = await AddonModQuiz.startAttempt(found.id, {});
    await AddonModQuiz.getAttemptSummary(started.id, {});
    CoreSites.getRequiredCurrentSite().setLoggedOut(true); // as on sites that log users out when they leave the app
    await AddonModQuiz.processAttempt(found, started, { 'q1:1_answer': 'x' }, {}, false, false, true);
    expect(await AddonModQuizOffline.getAttemptAnswers(started.id)).toMatchObject([{ value: 'x' }]);
  });

  it('remembers that there is nothing to review', async () => {
    // Only one failure is set up, yet both calls have to fail with it: the second gets the stored
    // error, and the site sees a single request.
    demoSite.failNext('noreview', { functionName: 'mod_quiz_get_attempt_review' });
    for (let time = 0; time < 2; time++)
      await expect(AddonModQuiz.getAttemptReview(9)).rejects.toMatchObject({ errorcode: 'noreview' });
    expect(demoSite.received.filter(({ name }) => name === 'mod_quiz_get_attempt_review')).toHaveLength(1);
  });
});
