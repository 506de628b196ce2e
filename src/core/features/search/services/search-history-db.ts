/*
 * Describes the table of earlier searches in a site's database. Area and text form the key
 * together, so a text has one row, with its own count, in each area.
 */
import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const SEARCH_HISTORY_TABLE_NAME = 'search_history';

export const SEARCH_HISTORY_SITE_SCHEMA: CoreSiteSchema = {
  name: 'CoreSearchHistoryProvider',
  version: 1,
  tables: [
    {
      name: SEARCH_HISTORY_TABLE_NAME,
      columns: [
        { name: 'searcharea', type: 'TEXT', notNull: true },
        { name: 'searchedtext', type: 'TEXT', notNull: true },
        { name: 'lastused', type: 'INTEGER' },
        { name: 'times', type: 'INTEGER' },
      ],
      primaryKeys: ['searcharea', 'searchedtext'],
    },
  ],
};
