import type { RowWithSent } from '@/core/classes/arrived';
import type { CoreSiteSchema } from '@/core/classes/database/schema';

export const ADDON_NOTES_OFFLINE_TABLE = 'addon_notes_offline_notes';
export const ADDON_NOTES_DELETED_TABLE = 'addon_notes_deleted_offline_notes';

/** A note that the site doesn't have yet. It has no id: the person, the text and the time identify it. */
export interface AddonNotesOfflineNote extends RowWithSent {
  userid: number;
  courseid: number;
  publishstate: string;
  content: string;
  format: number;
  /** In seconds. */
  created: number;
  lastmodified: number;
  /** 1 when its author has deleted it, but the site may have got it. */
  deleted?: number | null;
}

/** A note that is still to be deleted from the site. */
export interface AddonNotesDeletedNote {
  noteid: number;
  /** In seconds. */
  deleted: number;
  courseid: number;
}

export const ADDON_NOTES_OFFLINE_SCHEMA: CoreSiteSchema = {
  name: 'AddonNotesOfflineProvider',
  version: 4,
  unsent: [ADDON_NOTES_OFFLINE_TABLE, ADDON_NOTES_DELETED_TABLE],
  tables: [
    {
      name: ADDON_NOTES_OFFLINE_TABLE,
      columns: [
        { name: 'userid', type: 'INTEGER' },
        { name: 'courseid', type: 'INTEGER' },
        { name: 'publishstate', type: 'TEXT' },
        { name: 'content', type: 'TEXT' },
        { name: 'format', type: 'INTEGER' },
        { name: 'created', type: 'INTEGER' },
        { name: 'lastmodified', type: 'INTEGER' },
        { name: 'sent', type: 'TEXT' },
        { name: 'deleted', type: 'INTEGER' },
      ],
      primaryKeys: ['userid', 'content', 'created'],
    },
    {
      name: ADDON_NOTES_DELETED_TABLE,
      columns: [
        { name: 'noteid', type: 'INTEGER', primaryKey: true },
        { name: 'deleted', type: 'INTEGER' },
        { name: 'courseid', type: 'INTEGER' },
      ],
    },
  ],
};
