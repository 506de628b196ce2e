/*
 * Checks the rules in which the question types differ, by calling their handlers directly with
 * small hand-made records, without a site.
 */
import { expect, it } from 'vitest';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { AddonQtypeCalculatedHandler } from './calculated/handler';
import { AddonQtypeDdMarkerHandler } from './ddmarker/handler';
import { AddonQtypeDdwtosHandler } from './ddwtos/handler';
import { AddonQtypeGapSelectHandler } from './gapselect/handler';
import { AddonQtypeMultiAnswerHandler } from './multianswer/handler';
import { AddonQtypeMultichoiceHandler } from './multichoice/handler';

const question = (more: Partial<CoreQuestionRecord> = {}): CoreQuestionRecord => ({
  slot: 3,
  type: '',
  html: '',
  ...more,
});

// A single comma is read as a decimal sign, but commas before a point or more than one of them
// only group digits. Powers are worked out: `2x10^3kg` is 2 times 1000, unit `kg`.
it.each<[string, string | undefined, number | null, string | null]>([
  ['1,5', undefined, 1.5, ''],
  ['1,234.5', undefined, 1234.5, ''],
  ['3,600,000', undefined, 3600000, ''],
  ['1.234,5', undefined, 1.2345, ''],
  ['3 m', undefined, 3, 'm'],
  ['2x10^3kg', undefined, 2000, 'kg'],
  ['2×10**-3', undefined, 0.002, ''],
  ['$5', undefined, 5, '$'],
  ['$5', '1', 5, '$'],
  ['5$', '1', null, null],
  ['$5', '0', null, null],
  ['abc', undefined, null, null],
])('reads "%s" with units left: %s', (text, unitsleft, answer, unit) => {
  // Without `unitsleft` there are no settings at all, and a unit is taken on either side. With
  // `'1'` it must stand on the left, so `5$` can't be read.
  const record = question(unitsleft === undefined ? {} : { parsedSettings: { unitsleft } });
  expect(AddonQtypeCalculatedHandler.parseAnswer(record, text)).toEqual({ answer, unit });
});

it('knows which answers are complete, and which can be graded', () => {
  const record = question();
  const judge = (handler: typeof AddonQtypeDdwtosHandler, answers: Record<string, string>): number[] => [
    handler.isCompleteResponse(record, answers),
    handler.isGradableResponse(record, answers),
  ];
  // For dragged words `'0'` is an empty gap: `p2` makes the answer incomplete, but `p1` is enough
  // for grading.
  expect(judge(AddonQtypeDdwtosHandler, { p1: '2', p2: '0', p3: '1' })).toEqual([0, 1]);
  expect(judge(AddonQtypeDdwtosHandler, { p1: '0', p2: '' })).toEqual([0, 0]);
  // Here the same `'0'` can be graded, though the answer is still incomplete.
  expect(judge(AddonQtypeGapSelectHandler, { p1: '0', p2: '' })).toEqual([0, 1]);
  expect(judge(AddonQtypeDdMarkerHandler, { c1: '1,2', c2: '' })).toEqual([1, 1]);
  expect(AddonQtypeMultichoiceHandler.isCompleteResponse(record, { answer: '0' })).toBe(1);
  // Neither an unticked box nor the sequence check counts as a choice.
  expect(AddonQtypeMultichoiceHandler.isCompleteResponse(record, { choice0: 'false', ':sequencecheck': '1' })).toBe(0);
});

it.each([
  [2, 'todo', '1', true],
  [2, 'complete', '1', false],
  [3, 'todo', '3', true],
])('embedded answers: the site counts %i in state %s, the device %s', (sequencecheck, state, stored, isValid) => {
  expect(AddonQtypeMultiAnswerHandler.validateSequenceCheck(question({ sequencecheck, state }), stored)).toBe(isValid);
});

it('sends no empty choice', () => {
  const answers = { 'q12:3_answer': '', 'q12:3_:sequencecheck': '1' };
  AddonQtypeMultichoiceHandler.prepareAnswers(question({ optionsName: 'q12:3_answer' }), answers);
  // The empty choice is removed from the map itself, and other fields stay.
  expect(answers).toEqual({ 'q12:3_:sequencecheck': '1' });
});
