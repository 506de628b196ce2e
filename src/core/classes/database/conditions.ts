/*
 * Builds conditions as SQL text with a "?" for each bound value, and lists those values in the
 * order of their marks. Column names go into the text as they are, so they must be names and not
 * user input.
 */
import type { SQLiteDBRecordValue, SQLiteDBRecordValues } from './types';

/** A condition without the word WHERE, and the values of its "?" marks. */
export interface SQLiteDBQueryParams {
  sql: string;
  params: SQLiteDBRecordValue[];
}

/** Columns that must all have the given values. */
export function whereClause(conditions?: SQLiteDBRecordValues | null): SQLiteDBQueryParams {
  const params: SQLiteDBRecordValue[] = [];
  const tests = Object.entries(conditions ?? {}).map(([column, value]) => {
    // In SQL, `= NULL` is true for no row, so null needs its own test and adds no value to
    // `params`.
    if (value === null || value === undefined) return `${column} IS NULL`;
    params.push(value);
    return `${column} = ?`;
  });
  // Without conditions every row matches, and the text can still follow a WHERE.
  return { sql: tests.join(' AND ') || '1 = 1', params };
}

/** A field that must have one of the given values. */
export function whereClauseList(field: string, values?: SQLiteDBRecordValue[]): SQLiteDBQueryParams {
  // An empty list matches no row, unlike empty conditions in `whereClause`.
  if (!values?.length) return { sql: '1 = 2', params: [] };

  const params = values.filter((value) => value !== null && value !== undefined);
  // Nulls are taken out of the list and tested apart: [3, null, 5] gives `IS NULL` or `IN (?,?)`
  // with the values 3 and 5.
  const tests = params.length < values.length ? [`${field} IS NULL`] : [];
  if (params.length === 1) tests.push(`${field} = ?`);
  if (params.length > 1) tests.push(` ${field} IN (${marks(params)})`);
  return { sql: tests.join(' OR '), params };
}

/** See `SQLiteDB.getInOrEqual`. */
export function inOrEqual(
  values: SQLiteDBRecordValue | SQLiteDBRecordValue[],
  equal = true,
  onEmptyOrNull?: SQLiteDBRecordValue,
): SQLiteDBQueryParams {
  let params = Array.isArray(values) ? values : [values];
  if (!params.length) {
    if (onEmptyOrNull === undefined) return { sql: '', params: [] };
    if (onEmptyOrNull === null) return { sql: equal ? ' IS NULL' : ' IS NOT NULL', params: [] };
    params = [onEmptyOrNull];
  }
  if (params.length === 1) return { sql: equal ? '= ?' : '<> ?', params };
  return { sql: `${equal ? '' : 'NOT '}IN (${marks(params)})`, params };
}

function marks(params: unknown[]): string {
  return params.map(() => '?').join(',');
}
