import { CoreError } from '@/core/classes/errors/error';
import type { CoreRatingInfo } from '@/core/features/rating/types';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { AddonModForum } from '../services/forum';
import { AddonModForumHelper } from '../services/forum-helper';
import { AddonModForumOffline } from '../services/forum-offline';
import type { AddonModForumAccessRecord, AddonModForumPostItem, AddonModForumRecord } from '../types';

export interface AddonModForumLoadedPosts {
  /** Also those that wait on the device. */
  posts: AddonModForumPostItem[];
  hasOffline: boolean;
  hasUnread: boolean;
  forumId?: number;
  courseId?: number;
  ratingInfo?: CoreRatingInfo;
}

/** The posts of a discussion, with the user's answers that the site doesn't have yet. */
export async function loadPosts(discussionId: number, cmId?: number): Promise<AddonModForumLoadedPosts> {
  const [{ posts: online, forumid, courseid, ratinginfo }, replies] = await Promise.all([
    AddonModForum.getDiscussionPosts(discussionId, { cmId }), AddonModForumOffline.getDiscussionReplies(discussionId),
  ]);
  const onlineById = new Map(online.map((post) => [post.id, post]));
  const offline = await Promise.all(replies.map((reply) => {
    const parent = onlineById.get(reply.postid);
    if (parent) parent.capabilities.reply = false; // one answer at a time can wait
    return AddonModForumHelper.convertOfflineReplyToOnline(reply);
  }));
  return {
    posts: [...offline, ...online.sort((a, b) => a.id - b.id)],
    hasOffline: offline.length > 0,
    hasUnread: online.some(({ unread }) => unread),
    forumId: forumid ?? replies.at(0)?.forumid,
    courseId: courseid ?? replies.at(0)?.courseid,
    ratingInfo: ratinginfo,
  };
}

export async function findForum(courseId?: number, cmId?: number, forumId?: number): Promise<AddonModForumRecord> {
  if (courseId && cmId) return AddonModForum.getForum(courseId, cmId);
  if (courseId && forumId) return AddonModForum.getForumById(courseId, forumId);
  throw new CoreError('Cannot get the forum');
}

/** Applies what the forum as a whole allows. Answers whether the user has to write something before seeing what others have written. */
export function applyForumRules(
  forum: AddonModForumRecord, access: AddonModForumAccessRecord, posts: AddonModForumPostItem[],
): boolean {
  const replies = posts.filter(({ parentid }) => parentid);
  if (AddonModForumHelper.isCutoffDateReached(forum) && !access.cancanoverridecutoff) {
    replies.forEach(({ capabilities }) => capabilities.reply = false);
  }
  const userId = CoreSites.getCurrentSiteUserId();
  return forum.type === 'qanda' && !access.canviewqandawithoutposting && !replies.some(({ author }) => author.id === userId);
}

export async function canPinDiscussions(forumId?: number, cmId?: number): Promise<boolean> {
  if (!forumId || !AddonModForum.isSetPinStateAvailableForSite()) return false;
  return !!(await CoreUtils.ignoreErrors(AddonModForum.canAddDiscussionToAll(forumId, { cmId })))?.canpindiscussions;
}
