/*
 * Opens and closes a row in both layouts and checks that only the innermost matching bar and the
 * one around it change.
 */
import { expect, test } from 'vitest';
import type { CoreGradesDisplayRow } from '../types';
import { adjustLeaderSpans } from './leader-spans';

// The last number is the width of the innermost bar: 3 columns plus the row's colspan of 2 gives
// 5, and one less in the older layout. The expandable row has that width too, but keeps its
// rowspan of 7.
test.each([
  ['as sites draw them now', false, { itemtype: 'leader' }, 5],
  ['in older sites', true, { itemtype: 'category' }, 4],
] as const)('the bars %s grow with the details of a row, and shrink again', (_, isLegacy, kind, innermost) => {
  const item: CoreGradesDisplayRow = { itemtype: 'manual', colspan: 2, expandable: true, expanded: true };
  const rows: CoreGradesDisplayRow[] = [
    { ...kind, colspan: innermost + 1, rowspan: 9 }, // this cell belongs to the outer category
    { ...kind, colspan: innermost, rowspan: 3 },
    { itemtype: 'manual', colspan: innermost, rowspan: 7, expandable: true },
    item,
  ];
  const spans = (): unknown[] => rows.map(({ rowspan }) => rowspan);
  adjustLeaderSpans(rows, item, 3, isLegacy);
  expect(spans()).toEqual([10, 4, 7, undefined]);
  adjustLeaderSpans(rows, Object.assign(item, { expanded: false }), 3, isLegacy);
  expect(spans()).toEqual([9, 3, 7, undefined]);
});
