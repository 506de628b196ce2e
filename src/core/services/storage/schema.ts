import type { CoreAppSchema, CoreSiteSchema } from '@/core/classes/database/schema';

export const STORAGE_TABLE_NAME = 'core_storage';

export interface CoreStorageRecord {
  key: string;
  /** JSON text. */
  value: string;
}

/** The app's database and those of all sites have this table. */
export const STORAGE_SCHEMA: CoreAppSchema & CoreSiteSchema = {
  name: 'CoreStorageService',
  version: 1,
  tables: [
    {
      name: STORAGE_TABLE_NAME,
      columns: [
        { name: 'key', type: 'TEXT', primaryKey: true },
        { name: 'value', type: 'TEXT', notNull: true },
      ],
    },
  ],
};
