import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const SYNC_TABLE_NAME = 'sync';

export interface CoreSyncRecord {
  component: string;
  id: string;
  /** Of the last successful sync, in milliseconds. */
  time?: number | null;
  /** JSON list of the last automatic sync's warnings. */
  warnings?: string | null;
}

export const SYNC_SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreSyncProvider',
  version: 1,
  tables: [{
    name: SYNC_TABLE_NAME,
    columns: [
      { name: 'component', type: 'TEXT', notNull: true },
      { name: 'id', type: 'TEXT', notNull: true },
      { name: 'time', type: 'INTEGER' },
      { name: 'warnings', type: 'TEXT' },
    ],
    primaryKeys: ['component', 'id'],
  }],
};
