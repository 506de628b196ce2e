/*
 * Converts the site's quizzes, attempts and questions into the records that the app reads. Most
 * values are copied under other names, with booleans turned into 1 or 0. Totals and page layouts
 * are computed on each call from the quiz and its attempt, so nothing has to be kept up to date
 * here.
 */
import type { AddonModQuizAttemptWSData, AddonModQuizQuizWSData } from '@/addons/mod/quiz/types';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { bestMarksOf, marksOf, type SiteAttempt, slotsByPage } from './attempts';
import type { SiteQuiz } from './quizzes';
import { toHtml } from '../escape';

/** Quizzes and attempts in the form that the app gets. */

export function describeQuiz(quiz: SiteQuiz): AddonModQuizQuizWSData {
  const {
    id,
    courseid,
    cmid,
    name,
    intro,
    pages,
    preferredbehaviour,
    attempts,
    grade,
    timeclose,
    timelimit,
    graceperiod,
    navmethod,
    autosaveperiod,
  } = quiz;
  // The sumgrades of a quiz is the best possible total, while that of an attempt is the total
  // reached.
  return {
    id,
    course: courseid,
    coursemodule: cmid,
    name: toHtml(name),
    intro,
    introfiles: [],
    preferredbehaviour,
    attempts,
    grade,
    timeclose,
    timelimit,
    graceperiod,
    navmethod,
    autosaveperiod,
    grademethod: 1,
    sumgrades: bestMarksOf(quiz),
    decimalpoints: 2,
    questiondecimalpoints: -1,
    hasfeedback: 1,
    hasquestions: pages.length ? 1 : 0,
    allowofflineattempts: quiz.allowofflineattempts ? 1 : 0,
  };
}

/**
 * The layout lists the slots with a 0 after each page: two questions on the first page and one on
 * the second give "1,2,0,3,0". The sumgrades is null until the attempt is finished and fully
 * graded.
 */
export function describeAttempt(attempt: SiteAttempt): AddonModQuizAttemptWSData {
  const { id, quiz, user, number, usage, state, isPreview, started, finished, page } = attempt;
  return {
    id,
    quiz: quiz.id,
    userid: user.id,
    attempt: number,
    uniqueid: usage,
    layout: slotsByPage(quiz)
      .map((slots) => [...slots, 0].join())
      .join(),
    currentpage: page,
    preview: isPreview ? 1 : 0,
    state: state as AddonModQuizAttemptWSData['state'],
    timestart: started,
    timefinish: finished,
    sumgrades: marksOf(attempt),
  };
}

/** @param page -1 for all pages. */
export function describeQuestions(attempt: SiteAttempt, page: number, isReview: boolean): CoreQuestionRecord[] {
  // Counts across all pages, even when one page is asked for. If the first page has two numbered
  // questions, the second page begins with 3.
  let number = 0;
  return slotsByPage(attempt.quiz).flatMap((slots, index) =>
    slots.flatMap((slot) => {
      // Slots begin at 1, but the array at 0.
      const question = attempt.questions[slot - 1];
      // Has to come before the page is checked, or questions on skipped pages wouldn't be counted.
      // An unnumbered question is passed the number of the one before it.
      if (question.isNumbered) number++;
      return page < 0 || page === index ? [question.describe({ slot, page: index, number, isReview })] : [];
    }),
  );
}
