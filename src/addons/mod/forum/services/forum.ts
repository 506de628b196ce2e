import { Injectable } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import { makeSingletonProxy } from '@/core/singletons';
import {
  ADDON_MOD_FORUM_ALL_GROUPS,
  ADDON_MOD_FORUM_ALL_PARTICIPANTS,
  ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT,
  ADDON_MOD_FORUM_COMPONENT,
  ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE,
  ADDON_MOD_FORUM_MARK_READ_EVENT,
  ADDON_MOD_FORUM_NEW_DISCUSSION_EVENT,
  ADDON_MOD_FORUM_PREFERENCE_SORTORDER,
  ADDON_MOD_FORUM_REPLY_DISCUSSION_EVENT,
  AddonModForumSortOrder,
} from '../constants';
import * as cacheKeys from './forum/cache-keys';
import { AddonModForumInvalidation } from './forum/invalidation';
import * as posts from './forum/posts';
import { AddonModForumReads } from './forum/reads';
import { AddonModForumWrites } from './forum/writes';

export type * from '../types';

/** Forums, their discussions and posts: what the site knows and what it is told. The parts in `forum/` do the work. */
@Injectable({ providedIn: 'root' })
export class AddonModForumProvider extends joinParts(() => [
  AddonModForumReads,
  AddonModForumWrites,
  AddonModForumInvalidation,
  posts,
  cacheKeys,
]) {
  static readonly COMPONENT = ADDON_MOD_FORUM_COMPONENT;
  static readonly DISCUSSIONS_PER_PAGE = ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE;
  static readonly NEW_DISCUSSION_EVENT = ADDON_MOD_FORUM_NEW_DISCUSSION_EVENT;
  static readonly REPLY_DISCUSSION_EVENT = ADDON_MOD_FORUM_REPLY_DISCUSSION_EVENT;
  static readonly CHANGE_DISCUSSION_EVENT = ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT;
  static readonly MARK_READ_EVENT = ADDON_MOD_FORUM_MARK_READ_EVENT;
  /** Nobody triggers it any more. Scripts of sites may know the name. */
  static readonly LEAVING_POSTS_PAGE = 'addon_mod_forum_leaving_posts_page';
  static readonly PREFERENCE_SORTORDER = ADDON_MOD_FORUM_PREFERENCE_SORTORDER;
  static readonly SORTORDER_LASTPOST_DESC = AddonModForumSortOrder.LASTPOST_DESC;
  static readonly SORTORDER_LASTPOST_ASC = AddonModForumSortOrder.LASTPOST_ASC;
  static readonly SORTORDER_CREATED_DESC = AddonModForumSortOrder.CREATED_DESC;
  static readonly SORTORDER_CREATED_ASC = AddonModForumSortOrder.CREATED_ASC;
  static readonly SORTORDER_REPLIES_DESC = AddonModForumSortOrder.REPLIES_DESC;
  static readonly SORTORDER_REPLIES_ASC = AddonModForumSortOrder.REPLIES_ASC;
  static readonly ALL_PARTICIPANTS = ADDON_MOD_FORUM_ALL_PARTICIPANTS;
  static readonly ALL_GROUPS = ADDON_MOD_FORUM_ALL_GROUPS;
}

export const AddonModForum = makeSingletonProxy(AddonModForumProvider);
