import { CoreSites } from '@/core/services/sites';
import type {
  CoreGradesDisplayColumn,
  CoreGradesDisplayRow,
  CoreGradesDisplayTable,
  CoreGradesReportRow,
  CoreGradesReportTable,
} from '../../types';
import { formatGradeRowForTable } from './rows';

const COLUMNS = [
  'gradeitem',
  'weight',
  'grade',
  'range',
  'percentage',
  'lettergrade',
  'rank',
  'average',
  'feedback',
  'contributiontocoursetotal',
] as const satisfies CoreGradesDisplayColumn['name'][];

/** Class of rows that have no line between them and the next row. */
const NO_BORDER = 'no-border-bottom';

export async function formatGradesTableRows(tableRows: CoreGradesReportRow[]): Promise<CoreGradesDisplayRow[]> {
  const useLegacyLayout = !CoreSites.getRequiredCurrentSite().isVersionGreaterEqualThan('4.1');
  const rows = await Promise.all(tableRows.map((row) => formatGradeRowForTable(row, useLegacyLayout)));

  rows.forEach((row, index) => {
    const previous = rows[index - 1];
    if (row.itemtype !== 'leader' || !previous) return;
    row.colspan = previous.colspan;
    previous.rowclass = `${previous.rowclass ?? ''} ${NO_BORDER}`.trim();
  });
  return rows;
}

export async function formatGradesTable({
  tabledata = [],
  maxdepth,
}: CoreGradesReportTable): Promise<CoreGradesDisplayTable> {
  const rows = await formatGradesTableRows(tabledata);
  const items = rows.filter(({ itemtype }) => itemtype !== 'leader');
  // Finds the columns of the table. Some rows, such as those of categories, don't have all of them, but a row with a
  // grade does.
  const sample =
    items.find(({ grade, percentage }) => grade !== undefined || percentage !== undefined) ?? items[0] ?? {};
  const mainColumn = sample.grade === undefined && sample.percentage !== undefined ? 'percentage' : 'grade';

  const columns = COLUMNS.filter((name) => sample[name] !== undefined).map((name) => ({
    name,
    colspan: name === 'gradeitem' ? maxdepth : 1,
    hiddenPhone: name !== 'gradeitem' && name !== mainColumn,
  }));
  return { columns, rows };
}
