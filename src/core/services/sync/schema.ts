import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const SYNC_TABLE_NAME = 'sync';
export const REFUSED_WORK_TABLE_NAME = 'refused_work';
export const OUTBOX_TABLE_NAME = 'outbox';

export interface CoreSyncRecord {
  component: string;
  id: string;
  /** The time of the last successful sync, in milliseconds. */
  time?: number | null;
  /** The warnings of the last automatic sync, as JSON. */
  warnings?: string | null;
}

/** Offline work that the site has refused. */
export interface CoreRefusedWorkRecord {
  /** Says what was refused, and why. */
  warning: string;
  /** The texts of the user without formatting. Empty when there are none. */
  text: string;
  /** The time at which the site has refused it, in milliseconds. */
  time: number;
}

/** A change that is being sent. */
export interface CoreOutboxRecord {
  id: number;
  /** The run of the app that sends it. */
  run: number;
  /** The rows with which the change would wait, each with the name of its table; JSON. */
  rows: string;
}

export const SYNC_SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreSyncProvider',
  version: 3,
  unsent: [OUTBOX_TABLE_NAME],
  tables: [
    {
      name: SYNC_TABLE_NAME,
      columns: [
        { name: 'component', type: 'TEXT', notNull: true },
        { name: 'id', type: 'TEXT', notNull: true },
        { name: 'time', type: 'INTEGER' },
        { name: 'warnings', type: 'TEXT' },
      ],
      primaryKeys: ['component', 'id'],
    },
    {
      name: REFUSED_WORK_TABLE_NAME,
      columns: [
        { name: 'warning', type: 'TEXT', notNull: true },
        { name: 'text', type: 'TEXT', notNull: true },
        { name: 'time', type: 'INTEGER' },
      ],
      // if the app is closed before the work is deleted, it is refused once more, and must not be stored twice
      primaryKeys: ['warning', 'text'],
    },
    {
      name: OUTBOX_TABLE_NAME,
      columns: [
        { name: 'id', type: 'INTEGER', primaryKey: true, autoIncrement: true },
        { name: 'run', type: 'INTEGER' },
        { name: 'rows', type: 'TEXT' },
      ],
    },
  ],
};
