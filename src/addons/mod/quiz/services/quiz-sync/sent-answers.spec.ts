/*
 * Checks how answers given on the device are matched with what the site shows of a question. The
 * first test runs a whole attempt, from start to review, since hasAnswer reads questions that are
 * still open and showsOther those in a review. The others feed hasAnswer small handmade forms.
 */
import { expect, it } from 'vitest';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { fillIn, PRACTICE, Quizzes, useQuizzes } from '../../testing';
import { AddonModQuiz } from '../quiz';
import { hasAnswer, showsOther } from './sent-answers';

it('the answers of this device are recognised on the site, in questions of every type', async () => {
  await useQuizzes();
  const quiz = await AddonModQuiz.getQuiz(PRACTICE, Quizzes.EVERY_TYPE);
  const attempt = await AddonModQuiz.startAttempt(quiz.id, {});
  const options = { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
  const read = async () => Object.values(await AddonModQuiz.getAllQuestionsData(quiz, attempt, {}, options));
  const before = await read();
  const answers = fillIn(before);

  const findKnown = (questions: typeof before) =>
    questions.filter((question) => hasAnswer(question, answers)).map(({ type }) => type);
  // Nothing is sent yet, but no field of a description counts as different, so it is known from
  // the start.
  expect(findKnown(before)).toEqual(['description']);
  await AddonModQuiz.processAttemptOnline(attempt.id, answers, {});
  expect(findKnown(await read())).toEqual(before.map(({ type }) => type));

  await AddonModQuiz.processAttemptOnline(attempt.id, {}, {}, true);
  const { questions } = await AddonModQuiz.getAttemptReview(attempt.id);
  expect(questions.filter((question) => showsOther(question, answers))).toEqual([]);
  // With every value changed, showsOther has to notice each type that has an answer to show.
  const others = Object.fromEntries(Object.entries(answers).map(([name, value]) => [name, `not ${String(value)}`]));
  expect(questions.filter((question) => !showsOther(question, others)).map(({ type }) => type)).toEqual([
    'description',
  ]);
});

it('a choice that was taken back is none, but no number', () => {
  const isKnown = (type: string, field: string) =>
    hasAnswer({ slot: 1, type, html: `<input type="${field}" name="q5:1_answer" value="">` }, { 'q5:1_answer': '-1' });
  // An unchecked radio is read as "-1", which equals the given value; the empty text field stays
  // "" and differs.
  expect([isKnown('multichoice', 'radio'), isKnown('numerical', 'text')]).toEqual([true, false]);
});

it.each([
  ['1', '<p><br></p>', '', true],
  ['2', '<b>x</b>', '<strong>x</strong>', false],
])('an essay in format %s is the same only when the editor has rewritten it: %s', (format, known, text, isKnown) => {
  const html = `<textarea name="q5:1_answer">${CoreTextUtils.escapeHTML(known)}</textarea>`;
  const answers = { 'q5:1_answer': text, 'q5:1_answerformat': format };
  // The format is compared like any other given field, so without this input even the first case
  // would be false.
  const formatField = `<input type="hidden" name="q5:1_answerformat" value="${format}">`;
  expect(hasAnswer({ slot: 1, type: 'essay', html: html + formatField }, answers)).toBe(isKnown);
});
