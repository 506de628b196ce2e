/*
 * Checks how questions in several scripts are joined with their answers.
 */
import { expect, it } from 'vitest';
import { toAnswerText } from './answer-text';

// The space after “Tell us.” must not save its full stop from removal.
it.each([
  ['Name', 'Name: 5'],
  ['Tell us. ', 'Tell us: 5'],
  ['बताइए।', 'बताइए: 5'],
  ['How was it?', 'How was it? 5'],
  ['Πώς ήταν;', 'Πώς ήταν; 5'],
  ['كيف كان؟', 'كيف كان؟ 5'],
  ['どうでしたか？', 'どうでしたか？ 5'],
])('writes the answer to “%s” as “%s”', (question, text) => {
  expect(toAnswerText(question, '5')).toBe(text);
});
