import type { RowWithSent } from '@/core/classes/arrived';
import type { CoreSiteSchema, SQLiteDBColumnSchema } from '@/core/classes/database/schema';
import type { AddonModForumPostOptions } from '../types';

export const ADDON_MOD_FORUM_DISCUSSIONS_TABLE = 'addon_mod_forum_discussions';
export const ADDON_MOD_FORUM_REPLIES_TABLE = 'addon_mod_forum_replies';

interface StoredItem extends RowWithSent {
  forumid: number;
  /** Of the forum. */
  name: string;
  courseid: number;
  subject: string;
  message: string;
  userid: number;
  /** In milliseconds. */
  timecreated: number;
}

/** A discussion that the site doesn't have yet. */
export interface AddonModForumStoredDiscussion extends StoredItem {
  groupid: number;
  options: AddonModForumPostOptions;
}

/** A reply that the site doesn't have yet. Each post has one at most. */
export interface AddonModForumStoredReply extends StoredItem {
  /** The post that it answers. */
  postid: number;
  discussionid: number;
  options: AddonModForumPostOptions;
}

/** As it is stored: the options are JSON text. */
export type AddonModForumDBRecord<T extends { options: AddonModForumPostOptions }> = Omit<T, 'options'> & {
  options: string;
};

const COLUMNS: SQLiteDBColumnSchema[] = [
  { name: 'forumid', type: 'INTEGER' },
  { name: 'name', type: 'TEXT' },
  { name: 'courseid', type: 'INTEGER' },
  { name: 'subject', type: 'TEXT' },
  { name: 'message', type: 'TEXT' },
  { name: 'options', type: 'TEXT' },
  { name: 'userid', type: 'INTEGER' },
  { name: 'timecreated', type: 'INTEGER' },
  { name: 'sent', type: 'TEXT' },
];

export const ADDON_MOD_FORUM_SCHEMA: CoreSiteSchema = {
  name: 'AddonModForumOfflineProvider',
  version: 2,
  unsent: [ADDON_MOD_FORUM_DISCUSSIONS_TABLE, ADDON_MOD_FORUM_REPLIES_TABLE],
  tables: [
    {
      name: ADDON_MOD_FORUM_DISCUSSIONS_TABLE,
      columns: [...COLUMNS, { name: 'groupid', type: 'INTEGER' }],
      primaryKeys: ['forumid', 'userid', 'timecreated'],
    },
    {
      name: ADDON_MOD_FORUM_REPLIES_TABLE,
      columns: [...COLUMNS, { name: 'postid', type: 'INTEGER' }, { name: 'discussionid', type: 'INTEGER' }],
      primaryKeys: ['postid', 'userid'],
    },
  ],
};
