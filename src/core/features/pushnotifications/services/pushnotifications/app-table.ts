import { CoreDatabaseTableProxy } from '@/core/classes/database/database-table-proxy';
import { CoreDatabaseCachingStrategy, type SQLiteDBRecord } from '@/core/classes/database/types';
import { CoreApp } from '@/core/services/app';
import { PUSH_NOTIFICATIONS_APP_SCHEMA } from '../database';

/** Opens a table that all accounts share. It is kept in memory, as it is small and read whenever a badge changes. */
export async function openAppTable<DBRecord extends SQLiteDBRecord<DBRecord>, PrimaryKeyColumn extends keyof DBRecord>(
  name: string,
  primaryKeyColumns: PrimaryKeyColumn[],
): Promise<CoreDatabaseTableProxy<DBRecord, PrimaryKeyColumn>> {
  // if the table is missing, reading it fails below
  await CoreApp.createTablesFromSchema(PUSH_NOTIFICATIONS_APP_SCHEMA).catch(() => undefined);
  const table = new CoreDatabaseTableProxy<DBRecord, PrimaryKeyColumn>(
    { cachingStrategy: CoreDatabaseCachingStrategy.Eager },
    CoreApp.getDB(),
    name,
    primaryKeyColumns,
  );
  await table.initialize();
  return table;
}
