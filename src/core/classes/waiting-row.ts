import { CoreSites } from '@/core/services/sites';
import type { SQLiteDBRecord } from './database/types';
import type { CoreSite } from './site/site';
import type { SQLiteDB, SQLiteDBBatchStatement } from './sqlitedb';

/** A row with which a change waits on the device until the site has it. */
export interface CoreWaitingRow<T extends object = object> {
  siteId: string;
  table: string;
  record: T;
}

export const toWaitingRow = <T extends SQLiteDBRecord<T>>(
  site: CoreSite,
  table: string,
  record: T,
): CoreWaitingRow<T> => ({ siteId: site.getId(), table, record });

/** Stores the rows of a change, or none of them. Each takes the place of an older one with the same key. */
export async function storeRows(rows: CoreWaitingRow[]): Promise<void> {
  if (!rows.length) return;
  const db = await CoreSites.getSiteDb(rows[0].siteId);
  await db.executeBatch(toInserts(db, rows));
}

/** The statements that store rows. */
export const toInserts = (db: SQLiteDB, rows: Pick<CoreWaitingRow, 'table' | 'record'>[]): SQLiteDBBatchStatement[] =>
  rows.map(({ table, record }) => {
    const { sql, params } = db.getSqlInsertQuery(table, record);
    return [sql, params];
  });
