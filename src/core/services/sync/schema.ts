import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const SYNC_TABLE_NAME = 'sync';
export const REFUSED_WORK_TABLE_NAME = 'refused_work';

export interface CoreSyncRecord {
  component: string;
  id: string;
  /** Of the last successful sync, in milliseconds. */
  time?: number | null;
  /** JSON list of the last automatic sync's warnings. */
  warnings?: string | null;
}

/** What the user did offline, and the site did not take. */
export interface CoreRefusedWorkRecord {
  /** Names what was refused, and tells why. */
  warning: string;
  /** What the user has written, without formats. Empty when there is nothing to read. */
  text: string;
  /** Of the refusal, in milliseconds. */
  time: number;
}

export const SYNC_SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreSyncProvider',
  version: 2,
  tables: [{
    name: SYNC_TABLE_NAME,
    columns: [
      { name: 'component', type: 'TEXT', notNull: true },
      { name: 'id', type: 'TEXT', notNull: true },
      { name: 'time', type: 'INTEGER' },
      { name: 'warnings', type: 'TEXT' },
    ],
    primaryKeys: ['component', 'id'],
  }, {
    name: REFUSED_WORK_TABLE_NAME,
    columns: [
      { name: 'warning', type: 'TEXT', notNull: true },
      { name: 'text', type: 'TEXT', notNull: true },
      { name: 'time', type: 'INTEGER' },
    ],
    primaryKeys: ['warning', 'text'], // also when the app ends before the work is deleted, it is there once
  }],
};
