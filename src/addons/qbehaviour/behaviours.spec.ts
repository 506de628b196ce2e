/*
 * Runs the behaviour handlers through their delegate, on a logged-in demo site with the tables for
 * questions. The first test puts earlier answers and a state on the device, then asks which state
 * the new answers lead to. The second looks at what is taken out of the HTML of a question to be
 * shown below it.
 */
import { beforeEach, expect, it } from 'vitest';
import { QUESTION_SCHEMA } from '@/core/features/question/services/database';
import { CoreQuestionBehaviourDelegate } from '@/core/features/question/services/behaviour-delegate';
import { CoreQuestion } from '@/core/features/question/services/question';
import { CoreQuestionDelegate } from '@/core/features/question/services/question-delegate';
import type { CoreQuestionAnswerMap, CoreQuestionRecord } from '@/core/features/question/types';
import { useLoggedInSite } from '@/testing/demo-site';

const COMPONENT = 'qzaModQuiz';
const QUIZ = 5;
const ATTEMPT = 9;

beforeEach(async () => {
  await useLoggedInSite('student', { schemas: [QUESTION_SCHEMA] });
  // Both delegates are needed: the behaviour is looked up in one, and its handler asks the other
  // whether an answer is complete.
  await Promise.all([CoreQuestionDelegate.whenHandlersUpdated(), CoreQuestionBehaviourDelegate.whenHandlersUpdated()]);
});

interface Situation {
  type?: string;
  /** The state on the site. */
  state?: string;
  /** The state on the device. */
  stored?: string;
  /** What is answered on the device so far. */
  before?: CoreQuestionAnswerMap;
}

it.each<[string, CoreQuestionAnswerMap, string, Situation?]>([
  ['deferredfeedback', { answer: 'x' }, 'complete'],
  ['deferredfeedback', { answer: '' }, 'todo'],
  ['deferredfeedback', { answer: '' }, 'todo', { before: { answer: 'x' }, stored: 'complete' }],
  // the user has removed the answer that the site has
  ['deferredfeedback', { answer: '' }, 'todo', { state: 'complete' }],
  ['deferredfeedback', { answer: 'x' }, 'gradedright', { stored: 'gradedright' }],
  // nothing has changed
  ['deferredfeedback', { answer: 'same' }, 'invalid', { before: { answer: 'same' }, stored: 'invalid' }],
  ['deferredfeedback', { sub0: '1', sub1: '0' }, 'invalid', { type: 'match' }],
  ['deferredfeedback', { answer: 'x' }, 'cannotdeterminestatus', { type: 'unknown' }],
  ['deferredcbm', { answer: 'x', ':sequencecheck': '1' }, 'invalid'],
  ['deferredcbm', { answer: 'x', '-certainty': '2' }, 'complete'],
  ['deferredcbm', { answer: 'x', '-certainty': '2' }, 'complete', { before: { answer: 'x' }, stored: 'invalid' }],
  // a certainty is no answer
  ['deferredcbm', { c1: '', '-certainty': '2', ':sequencecheck': '1' }, 'todo', { type: 'ddmarker' }],
  ['interactive', { answer: 'x' }, 'todo'],
  ['interactive', { answer: 'x' }, 'cannotdeterminestatus', { state: '' }],
  ['deferredfeedback', { '-seen': '1' }, 'complete', { type: 'description' }],
  ['deferredfeedback', {}, 'todo', { type: 'description', state: '' }],
])(
  'under %s, %j leads to "%s"',
  async (behaviour, answers, expected, { type = 'shortanswer', state = 'todo', stored, before = {} } = {}) => {
    const question: CoreQuestionRecord = { slot: 3, type, state, html: '', answers };
    // Answers are stored under the full names of form fields, so `answer` becomes `q1:3_answer`,
    // where 3 is the slot.
    const named = Object.fromEntries(Object.entries(before).map(([name, value]) => [`q1:3_${name}`, value]));
    await CoreQuestion.saveAnswers(COMPONENT, QUIZ, ATTEMPT, 3, named);
    // A record is only written if the row names a stored state; otherwise the handler has to fall
    // back to the state in `question`.
    if (stored) await CoreQuestion.saveQuestion(COMPONENT, QUIZ, ATTEMPT, 3, question, stored);
    expect(
      (await CoreQuestionBehaviourDelegate.determineNewState(behaviour, COMPONENT, ATTEMPT, question, 12))?.name,
    ).toBe(expected);
  },
);

it('shows what belongs to a behaviour, with the certainty of this device', async () => {
  const name = 'q12:3_-certainty';
  // Option 1 is the checked one in the HTML, so that it differs from the local answer '2' below
  // and the test can tell which of them wins.
  const option = (value: number): string =>
    `<label for="${name}${value}"><input type="radio" id="${name}${value}" name="${name}" value="${value}"${value === 1 ? ' checked' : ''}>${value}</label>`;
  const question: CoreQuestionRecord = {
    slot: 3,
    type: 'shortanswer',
    localAnswers: { '-certainty': '2' },
    html: `<div class="im-controls"><div class="certaintychoices">${option(1)}${option(2)}</div><input type="submit" name="q12:3_-submit" value="Check"></div>`,
  };
  const components = await CoreQuestionBehaviourDelegate.handleQuestion('immediatecbm', question);
  // The single component is the one for the certainty. Buttons need none, as they are put on the
  // question itself.
  expect([components?.length, question]).toMatchObject([
    1,
    {
      behaviourCertaintySelected: '2',
      behaviourCertaintyOptions: [{ value: '1' }, { value: '2' }],
      behaviourButtons: [{ name: 'q12:3_-submit', value: 'Check' }],
    },
  ]);
  // Deferred feedback has no `handleQuestion`, so nothing is shown even though the HTML has a
  // certainty and a button.
  expect(await CoreQuestionBehaviourDelegate.handleQuestion('deferredfeedback', { ...question })).toBeUndefined();
});
