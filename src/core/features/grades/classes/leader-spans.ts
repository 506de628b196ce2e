import type { CoreGradesDisplayRow } from '../types';

/**
 * Keeps the bars beside the rows of a category as long as the category is: the details of an opened row are one row more.
 * The bar of a category is as wide as the category's name, which goes over all columns; that tells which of the bars above belong to it.
 */
export function adjustLeaderSpans(
  rows: CoreGradesDisplayRow[], toggled: CoreGradesDisplayRow, columnsCount: number, useLegacyLayout: boolean,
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
