/*
 * Builds the keys under which answers of the site about forums are cached. Longer keys are made by
 * extending shorter ones, so that a group of entries can be invalidated through their common
 * start. Reading and invalidating must therefore build keys here.
 */
import { AddonModForumSortOrder } from '../../constants';

const PREFIX = 'qzaModForum:';

export const getForumDataCacheKey = (courseId: number): string => `${PREFIX}forum:${courseId}`;

export const getForumDataPrefixCacheKey = (forumId: number): string => `${PREFIX}${forumId}`;

/**
 * The colon at the end matters when entries are found by their start: without it, forum 1 would
 * also match forum 12.
 */
export const getCommonCanAddDiscussionCacheKey = (forumId: number): string => `${PREFIX}canadddiscussion:${forumId}:`;

export const getCanAddDiscussionCacheKey = (forumId: number, groupId: number): string =>
  getCommonCanAddDiscussionCacheKey(forumId) + groupId;

export const getAccessInformationCacheKey = (forumId: number): string => `${PREFIX}accessInformation:${forumId}`;

export const getDiscussionPostsCacheKey = (discussionId: number): string => `${PREFIX}discussion:${discussionId}`;

export const getDiscussionsListCommonCacheKey = (forumId: number): string => `${PREFIX}discussions:${forumId}`;

/** Each page has a key of its own, as new discussions are put into the first ones. */
export const getDiscussionsListCacheKey = (forumId: number, sortOrder: number, groupId = 0, page = 0): string =>
  getDiscussionsListCommonCacheKey(forumId) +
  (sortOrder === AddonModForumSortOrder.LASTPOST_DESC ? '' : `:${sortOrder}`) +
  (groupId || page ? `:group${groupId}:page${page}` : '');

export const getForumDiscussionDataCacheKey = (forumId: number, discussionId: number): string =>
  `${getForumDataPrefixCacheKey(forumId)}:discussion:${discussionId}`;

/**
 * Starts with the key of its discussion, so invalidating by that start reaches each post that was
 * read singly.
 */
export const getDiscussionPostDataCacheKey = (forumId: number, discussionId: number, postId: number): string =>
  `${getForumDiscussionDataCacheKey(forumId, discussionId)}:post:${postId}`;
