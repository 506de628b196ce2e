import { CoreError } from '@/core/classes/errors/error';
import type { CoreRatingInfo } from '@/core/features/rating/types';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { AddonModForumStoredReply } from '../services/database';
import { AddonModForum } from '../services/forum';
import { AddonModForumHelper } from '../services/forum-helper';
import { AddonModForumOffline } from '../services/forum-offline';
import type {
  AddonModForumAccessRecord,
  AddonModForumDiscussionItem,
  AddonModForumPostItem,
  AddonModForumPosts,
  AddonModForumRecord,
} from '../types';

export interface AddonModForumLoadedPosts {
  /** Also those that wait on the device. */
  posts: AddonModForumPostItem[];
  hasOffline: boolean;
  hasUnread: boolean;
  forumId?: number;
  courseId?: number;
  ratingInfo?: CoreRatingInfo;
}

type ListedDiscussion = Pick<AddonModForumDiscussionItem, 'numreplies' | 'timemodified'>;

/**
 * By site and discussion: what the list of discussions said when the posts were last read again, because the stored
 * ones differed from it. For some discussions the two always differ, since the list also counts private answers, and
 * notes the time of changes. Without this, those would be read again at each visit.
 */
const knownToList = new Map<string, string>();

/**
 * The posts of a discussion, with the user's answers that the site doesn't have yet.
 *
 * @param listed What the list has just shown of the discussion. It may know of newer posts than the device.
 */
export async function loadPosts(
  discussionId: number,
  cmId?: number,
  listed?: ListedDiscussion,
): Promise<AddonModForumLoadedPosts> {
  const [{ posts: online, forumid, courseid, ratinginfo }, replies] = await Promise.all([
    getPosts(discussionId, cmId, listed),
    AddonModForumOffline.getDiscussionReplies(discussionId),
  ]);
  return {
    posts: [...(await showWaiting(replies, online)), ...online.sort((a, b) => a.id - b.id)],
    hasOffline: replies.length > 0,
    hasUnread: online.some(({ unread }) => unread),
    forumId: forumid ?? replies.at(0)?.forumid,
    courseId: courseid ?? replies.at(0)?.courseid,
    ratingInfo: ratinginfo,
  };
}

/** The posts that are shown, with what waits on the device by now. */
export async function addWaitingPosts(
  discussionId: number,
  shown: AddonModForumPostItem[],
): Promise<AddonModForumPostItem[]> {
  const online = shown.filter(({ id }) => id > 0);
  return [...(await showWaiting(await AddonModForumOffline.getDiscussionReplies(discussionId), online)), ...online];
}

function showWaiting(
  stored: AddonModForumStoredReply[],
  online: AddonModForumPostItem[],
): Promise<AddonModForumPostItem[]> {
  const replies = stored.filter(({ message }) => message); // the others are deleted
  const onlineById = new Map(online.map((post) => [post.id, post]));
  return Promise.all(
    replies.map((reply) => {
      const parent = onlineById.get(reply.postid);
      // only one answer to each post can wait on the device
      if (parent) parent.capabilities.reply = false;
      return AddonModForumHelper.convertOfflineReplyToOnline(reply);
    }),
  );
}

async function getPosts(discussionId: number, cmId?: number, listed?: ListedDiscussion): Promise<AddonModForumPosts> {
  const stored = await AddonModForum.getDiscussionPosts(discussionId, { cmId });
  if (!listed) return stored;
  const { numreplies, timemodified } = listed;
  const isSame =
    numreplies === stored.posts.length - 1 &&
    stored.posts.some(({ timecreated }) => Number(timecreated) >= timemodified);
  const key = `${CoreSites.getCurrentSiteId()}#${discussionId}`;
  const state = `${numreplies}#${timemodified}`;
  if (isSame || knownToList.get(key) === state) return stored;

  const newest = await CoreUtils.ignoreErrors(
    AddonModForum.getDiscussionPosts(discussionId, {
      cmId,
      readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
    }),
  );
  if (newest) knownToList.set(key, state);
  return newest ?? stored;
}

export async function findForum(courseId?: number, cmId?: number, forumId?: number): Promise<AddonModForumRecord> {
  if (courseId && cmId) return AddonModForum.getForum(courseId, cmId);
  if (courseId && forumId) return AddonModForum.getForumById(courseId, forumId);
  throw new CoreError('Cannot get the forum');
}

/**
 * Applies what the forum as a whole allows. Answers whether the user has to write something before seeing what others
 * have written.
 */
export function applyForumRules(
  forum: AddonModForumRecord,
  access: AddonModForumAccessRecord,
  posts: AddonModForumPostItem[],
): boolean {
  const replies = posts.filter(({ parentid }) => parentid);
  if (AddonModForumHelper.isCutoffDateReached(forum) && !access.cancanoverridecutoff) {
    replies.forEach(({ capabilities }) => (capabilities.reply = false));
  }
  const userId = CoreSites.getCurrentSiteUserId();
  return (
    forum.type === 'qanda' && !access.canviewqandawithoutposting && !replies.some(({ author }) => author.id === userId)
  );
}

export async function canPinDiscussions(forumId?: number, cmId?: number): Promise<boolean> {
  if (!forumId || !AddonModForum.isSetPinStateAvailableForSite()) return false;
  return !!(await CoreUtils.ignoreErrors(AddonModForum.canAddDiscussionToAll(forumId, { cmId })))?.canpindiscussions;
}
