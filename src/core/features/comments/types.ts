import type { CoreMessageData } from '@/core/components/message/types';

/** Something that people can comment on. */
export interface CoreCommentsItem {
  /** "module" for items of an activity, "user" for blog entries. */
  contextLevel: string;
  /** Id of the course module, or of the author. */
  instanceId: number;
  /** The plugin that the comments belong to, such as "mod_data". */
  component: string;
  itemId: number;
  /** The part of the plugin to which the comments belong; may be empty. */
  area: string;
}

/** A comment as the site describes it. */
export interface CoreCommentsData {
  id: number;
  content: string;
  /** In seconds. */
  timecreated: number;
  userid: number;
  fullname?: string;
  /** Whether the user may delete it. */
  delete?: boolean;
}

/** The answer of "core_comment_get_comments". */
export interface CoreCommentsGetCommentsResult {
  /** One page, the newest comments first. */
  comments: CoreCommentsData[];
  /** The number of all comments of the item. Older sites don't send it. */
  count?: number;
  canpost?: boolean;
}

/** A new comment as the site takes it. */
export interface CoreCommentsCommentBasicData {
  contextlevel: string;
  instanceid: number;
  component: string;
  itemid: number;
  area: string;
  content: string;
}

/** A comment to delete. Without an id, it is the one that waits on the device. */
export type CoreCommentsCommentToDelete = CoreCommentsCommentBasicData & { id?: number };

/** A comment, with the properties that its bubble needs. */
export interface CoreCommentsShownComment extends CoreCommentsData, CoreMessageData {
  profileimageurl?: string;
  /** Whether the date is shown above the comment. */
  showDate?: boolean;
}

export interface CoreCommentsSyncResult {
  warnings: string[];
  /** Whether everything that waited was sent. */
  updated: boolean;
}
