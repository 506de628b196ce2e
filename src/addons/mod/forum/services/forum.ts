import { inject, Injectable } from '@angular/core';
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
export class AddonModForumProvider {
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

  private readonly reads = inject(AddonModForumReads);
  private readonly writes = inject(AddonModForumWrites);
  private readonly invalidation = inject(AddonModForumInvalidation);

  // What the site knows.
  readonly getCourseForums = this.reads.getCourseForums.bind(this.reads);
  readonly getForum = this.reads.getForum.bind(this.reads);
  readonly getForumById = this.reads.getForumById.bind(this.reads);
  readonly getAccessInformation = this.reads.getAccessInformation.bind(this.reads);
  readonly canAddDiscussion = this.reads.canAddDiscussion.bind(this.reads);
  readonly canAddDiscussionToAll = this.reads.canAddDiscussionToAll.bind(this.reads);
  readonly getDiscussions = this.reads.getDiscussions.bind(this.reads);
  readonly getDiscussionsInPages = this.reads.getDiscussionsInPages.bind(this.reads);
  readonly getDiscussionPosts = this.reads.getDiscussionPosts.bind(this.reads);
  readonly getDiscussionPost = this.reads.getDiscussionPost.bind(this.reads);
  readonly formatDiscussionsGroups = this.reads.formatDiscussionsGroups.bind(
    this.reads,
  ) as AddonModForumReads['formatDiscussionsGroups'];
  readonly getAvailableSortOrders = this.reads.getAvailableSortOrders.bind(this.reads);
  readonly getSelectedSortOrder = this.reads.getSelectedSortOrder.bind(this.reads);

  // What it can do.
  readonly isDiscussionListSortingAvailable = this.reads.isDiscussionListSortingAvailable.bind(this.reads);
  readonly isGetDiscussionPostsAvailable = this.reads.isGetDiscussionPostsAvailable.bind(this.reads);
  readonly isGetDiscussionPostAvailable = this.reads.isGetDiscussionPostAvailable.bind(this.reads);
  readonly isDeletePostAvailable = this.reads.isDeletePostAvailable.bind(this.reads);
  readonly isUpdatePostAvailable = this.reads.isUpdatePostAvailable.bind(this.reads);
  readonly isSetPinStateAvailableForSite = this.reads.isSetPinStateAvailableForSite.bind(this.reads);

  // What the site is told.
  readonly addNewDiscussionOnline = this.writes.addNewDiscussionOnline.bind(this.writes);
  readonly replyPost = this.writes.replyPost.bind(this.writes);
  readonly replyPostOnline = this.writes.replyPostOnline.bind(this.writes);
  readonly updatePost = this.writes.updatePost.bind(this.writes);
  readonly deletePost = this.writes.deletePost.bind(this.writes);
  readonly setLockState = this.writes.setLockState.bind(this.writes);
  readonly setPinState = this.writes.setPinState.bind(this.writes);
  readonly toggleFavouriteState = this.writes.toggleFavouriteState.bind(this.writes);
  readonly logView = this.writes.logView.bind(this.writes);
  readonly logDiscussionView = this.writes.logDiscussionView.bind(this.writes);

  // What is to be read from the site again.
  readonly invalidateContent = this.invalidation.invalidateContent.bind(this.invalidation);
  readonly invalidateForumData = this.invalidation.invalidateForumData.bind(this.invalidation);
  readonly invalidateDiscussionsList = this.invalidation.invalidateDiscussionsList.bind(this.invalidation);
  readonly invalidateCanAddDiscussion = this.invalidation.invalidateCanAddDiscussion.bind(this.invalidation);
  readonly invalidateAccessInformation = this.invalidation.invalidateAccessInformation.bind(this.invalidation);
  readonly invalidateDiscussionPosts = this.invalidation.invalidateDiscussionPosts.bind(this.invalidation);

  // Posts.
  readonly translateWSPost = posts.translateWSPost;
  readonly extractStartingPost = posts.extractStartingPost;
  readonly sortDiscussionPosts = posts.sortDiscussionPosts;
  readonly storeUserData = posts.storeUserData;

  // Names of stored answers.
  readonly getForumDataCacheKey = cacheKeys.getForumDataCacheKey;
  readonly getForumDataPrefixCacheKey = cacheKeys.getForumDataPrefixCacheKey;
  readonly getCommonCanAddDiscussionCacheKey = cacheKeys.getCommonCanAddDiscussionCacheKey;
  readonly getCanAddDiscussionCacheKey = cacheKeys.getCanAddDiscussionCacheKey;
  readonly getAccessInformationCacheKey = cacheKeys.getAccessInformationCacheKey;
  readonly getDiscussionPostsCacheKey = cacheKeys.getDiscussionPostsCacheKey;
  readonly getDiscussionsListCommonCacheKey = cacheKeys.getDiscussionsListCommonCacheKey;
  readonly getDiscussionsListCacheKey = cacheKeys.getDiscussionsListCacheKey;
  readonly getForumDiscussionDataCacheKey = cacheKeys.getForumDiscussionDataCacheKey;
  readonly getDiscussionPostDataCacheKey = cacheKeys.getDiscussionPostDataCacheKey;
}

export const AddonModForum = makeSingletonProxy(AddonModForumProvider);
