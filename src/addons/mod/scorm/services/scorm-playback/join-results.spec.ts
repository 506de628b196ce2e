/*
 * Gives joinResults what a part has now together with results that were left, and compares the
 * values that still have to be sent. Both results in LEFT belong together: the second begins with
 * the state 'b' with which the first one ends.
 */
import { expect, it } from 'vitest';
import { readResults } from '../../classes/frame-messages';
import { joinResults } from './join-results';

const STATE = 'cmi.suspend_data';
const STATUS = 'cmi.core.lesson_status';
const TIME = 'cmi.core.total_time';
const result = (before: Record<string, string>, after: Record<string, string | number>) =>
  readResults({ before, tracks: Object.entries(after).map(([element, value]) => ({ element, value })) });
/** Two answers, of which the first one may have arrived. */
const LEFT = [
  result({ [STATE]: 'a', [TIME]: '00:01' }, { [STATE]: 'b', 'cmi.interactions_0.id': 'q1' }),
  result({ [STATE]: 'b', [TIME]: '00:01' }, { [STATE]: 'c', [TIME]: '00:02', [STATUS]: 'incomplete' }),
];

it.each([
  ['nothing has arrived', { [STATE]: 'a', [TIME]: '00:01' }, ['c', 'q1', '00:02', 'incomplete']],
  ['some has arrived', { [STATE]: 'b', 'cmi.interactions.0.id': 'q1', [TIME]: '00:01' }, ['c', '00:02', 'incomplete']],
  ['somebody has looked into it elsewhere', { [STATE]: 'a', [TIME]: '00:09' }, ['c', 'q1', 'incomplete']],
  ['it has gone on elsewhere', { [STATE]: 'x', [TIME]: '00:01' }, []],
])('results join a part when %s', (_, current, joined) => {
  // The order counts as well: values come in the order in which their elements first appear in the
  // results, so 'c' stands before 'q1'.
  expect(joinResults(current, LEFT).map(({ value }) => value)).toEqual(joined);
});

it('a part that was completed elsewhere stays so', () => {
  const left = [result({ [STATE]: '', [STATUS]: '' }, { [STATUS]: 'incomplete' })];
  // 'completed' is neither '' nor 'incomplete', so it counts as newer and the left status is
  // dropped.
  expect(joinResults({ [STATUS]: 'completed' }, left)).toEqual([]);
  expect(joinResults({}, left)).toHaveLength(1);
});
