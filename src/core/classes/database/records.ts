import type { CoreDatabaseConditions, CoreDatabaseSorting } from './types';

// These functions do with records in memory what the database does with its own.

/** Whether a record has all the given values. */
export function matches<DBRecord>(record: DBRecord, conditions: CoreDatabaseConditions<DBRecord> = {}): boolean {
  for (const column in conditions) {
    if (!isSame(record[column], conditions[column])) return false;
  }
  return true;
}

/** Compares records for sorting. */
export function compareBy<DBRecord>(sorting: CoreDatabaseSorting<DBRecord>): (a: DBRecord, b: DBRecord) => number {
  const orders = sorting.flatMap((order) => Object.entries(order) as [keyof DBRecord, 'asc' | 'desc'][]);
  return (a, b) => {
    for (const [column, order] of orders) {
      const difference = compare(a[column], b[column]);
      if (difference) return order === 'desc' ? -difference : difference;
    }
    return 0;
  };
}

/** The database converts a given value to the type of its column before it compares them, so 5 equals "5". */
function isSame(stored: unknown, asked: unknown): boolean {
  if (stored === asked) return true;
  if (isUnset(stored) || isUnset(asked)) return isUnset(stored) && isUnset(asked);
  return String(stored) === String(asked);
}

/** Compares values as the database does: NULL comes first, then numbers, then texts. */
function compare(a: unknown, b: unknown): number {
  if (typeof a === typeof b && !isUnset(a)) return a! < b! ? -1 : a! > b! ? 1 : 0;
  return rank(a) - rank(b);
}

function rank(value: unknown): number {
  return isUnset(value) ? 0 : typeof value === 'number' ? 1 : 2;
}

function isUnset(value: unknown): boolean {
  return value === null || value === undefined;
}
