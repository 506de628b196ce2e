import type { CoreGradesDisplayRow } from '../types';

/**
 * Beside the rows of a category, there is a bar that spans all of them. When the details of a row are opened or closed,
 * the category has one row more or less, so its bar has to change. All bars above the row are checked: a bar belongs to
 * a category around the row if its width (`colspan`) fits the depth of that category.
 */
export function adjustLeaderSpans(
  rows: CoreGradesDisplayRow[],
  toggled: CoreGradesDisplayRow,
  columnsCount: number,
  useLegacyLayout: boolean,
): void {
  const above = rows.slice(0, rows.indexOf(toggled)).reverse();
  let colspan = columnsCount + (toggled.colspan ?? 0) - (useLegacyLayout ? 1 : 0);

  for (const row of above) {
    const hasBar = useLegacyLayout ? !row.expandable : row.itemtype === 'leader';
    if (!hasBar || !row.rowspan || row.colspan !== colspan) continue;
    row.rowspan += toggled.expanded ? 1 : -1;
    colspan++;
  }
}
