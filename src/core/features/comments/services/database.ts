import type { RowWithSent } from '@/core/classes/arrived';
import type { CoreSiteSchema, SQLiteDBColumnSchema } from '@/core/classes/database/schema';

export const CORE_COMMENTS_TABLE = 'core_comments_offline_comments';
export const CORE_COMMENTS_DELETED_TABLE = 'core_comments_deleted_offline_comments';

/** The item to which a stored record belongs. */
export interface CoreCommentsItemColumns {
  contextlevel: string;
  instanceid: number;
  component: string;
  itemid: number;
  area: string;
}

/** A comment that the site doesn't have yet. There is at most one for each item. */
export interface CoreCommentsDBRecord extends CoreCommentsItemColumns, RowWithSent {
  content: string;
  /** In seconds. */
  lastmodified: number;
}

/** A comment that is still to be deleted from the site. */
export interface CoreCommentsDeletedDBRecord extends CoreCommentsItemColumns {
  commentid: number;
  /** The time of the deletion, in seconds. */
  deleted: number;
  /** Since when it may have arrived. Nothing when it was never sent: only then it can be taken back. */
  sentat?: number | null;
}

const ITEM_COLUMNS: SQLiteDBColumnSchema[] = [
  { name: 'contextlevel', type: 'TEXT' },
  { name: 'instanceid', type: 'INTEGER' },
  { name: 'component', type: 'TEXT' },
  { name: 'itemid', type: 'INTEGER' },
  { name: 'area', type: 'TEXT' },
];

export const CORE_COMMENTS_SCHEMA: CoreSiteSchema = {
  name: 'CoreCommentsOfflineProvider',
  version: 3,
  unsent: [CORE_COMMENTS_TABLE, CORE_COMMENTS_DELETED_TABLE],
  tables: [
    {
      name: CORE_COMMENTS_TABLE,
      columns: [
        ...ITEM_COLUMNS,
        { name: 'content', type: 'TEXT' },
        { name: 'lastmodified', type: 'INTEGER' },
        { name: 'sent', type: 'TEXT' },
      ],
      primaryKeys: ITEM_COLUMNS.map(({ name }) => name),
    },
    {
      name: CORE_COMMENTS_DELETED_TABLE,
      columns: [
        { name: 'commentid', type: 'INTEGER', primaryKey: true },
        ...ITEM_COLUMNS,
        { name: 'deleted', type: 'INTEGER' },
        { name: 'sentat', type: 'INTEGER' },
      ],
    },
  ],
};
