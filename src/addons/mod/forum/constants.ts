import type { CoreCoursePrefetchSettings } from '@/core/features/course/classes/lazy-prefetch-handler';
import type { CoreEventSiteData } from '@/core/singletons/events';
import type { AddonModForumPostItem } from './types';

export const ADDON_MOD_FORUM_COMPONENT = 'qzaModForum';
export const ADDON_MOD_FORUM_PAGE_NAME = 'mod_forum';
export const ADDON_MOD_FORUM_SEARCH_PAGE_NAME = 'forum/search';
/** Name by which a site switches forums off. */
export const ADDON_MOD_FORUM_FEATURE_NAME = 'CoreCourseModuleDelegate_AddonModForum';
export const ADDON_MOD_FORUM_SYNC_INTERVAL = 300000;
export const ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE = 10;

/** The user's order of the discussions, as the site keeps it. */
export const ADDON_MOD_FORUM_PREFERENCE_SORTORDER = 'forum_discussionlistsortorder';

/** Stands for everybody instead of a group. */
export const ADDON_MOD_FORUM_ALL_PARTICIPANTS = -1;
/** Stands for a copy in each group. Only discussions that wait on the device have it. */
export const ADDON_MOD_FORUM_ALL_GROUPS = -2;

export const ADDON_MOD_FORUM_PREFETCH: CoreCoursePrefetchSettings = {
  name: 'AddonModForum',
  modName: 'forum',
  component: ADDON_MOD_FORUM_COMPONENT,
  updatesNames: /^configuration$|^.*files$|^discussions$/,
};

export enum AddonModForumSortOrder {
  LASTPOST_DESC = 1,
  LASTPOST_ASC = 2,
  CREATED_DESC = 3,
  CREATED_ASC = 4,
  REPLIES_DESC = 5,
  REPLIES_ASC = 6,
}

/** A discussion was added, or waits on the device. */
export const ADDON_MOD_FORUM_NEW_DISCUSSION_EVENT = 'addon_mod_forum_new_discussion';
/** The posts of a discussion have changed. */
export const ADDON_MOD_FORUM_REPLY_DISCUSSION_EVENT = 'addon_mod_forum_reply_discussion';
/** A discussion was locked, pinned or starred, or the reverse, or a post was deleted. */
export const ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT = 'addon_mod_forum_change_discussion_status';
/** A discussion was read. */
export const ADDON_MOD_FORUM_MARK_READ_EVENT = 'addon_mod_forum_mark_read';
export const ADDON_MOD_FORUM_AUTO_SYNCED = 'addon_mod_forum_autom_synced';
export const ADDON_MOD_FORUM_MANUAL_SYNCED = 'addon_mod_forum_manual_synced';

export interface AddonModForumNewDiscussionData {
  forumId: number;
  cmId: number;
  /** Null when it waits on the device. */
  discussionIds?: number[] | null;
  /** In milliseconds. */
  discTimecreated?: number;
  groupId?: number;
}

export interface AddonModForumChangeDiscussionData {
  forumId: number;
  discussionId: number;
  cmId: number;
  locked?: boolean;
  pinned?: boolean;
  starred?: boolean;
  deleted?: boolean;
  post?: AddonModForumPostItem;
}

export interface AddonModForumSyncedData {
  forumId: number;
  userId: number;
  /** Absent when it was about new discussions. */
  discussionId?: number;
  warnings?: string[];
  /** The page that asked for it. */
  source?: string;
}

declare module '@/core/singletons/events' {
  interface CoreEventsData {
    [ADDON_MOD_FORUM_NEW_DISCUSSION_EVENT]: CoreEventSiteData & AddonModForumNewDiscussionData;
    [ADDON_MOD_FORUM_REPLY_DISCUSSION_EVENT]: CoreEventSiteData & {
      forumId: number;
      discussionId: number;
      cmId: number;
    };
    [ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT]: CoreEventSiteData & AddonModForumChangeDiscussionData;
    [ADDON_MOD_FORUM_MARK_READ_EVENT]: CoreEventSiteData & { courseId: number; moduleId: number };
    [ADDON_MOD_FORUM_AUTO_SYNCED]: CoreEventSiteData & AddonModForumSyncedData;
    [ADDON_MOD_FORUM_MANUAL_SYNCED]: CoreEventSiteData & AddonModForumSyncedData;
  }
}
