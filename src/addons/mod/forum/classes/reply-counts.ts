import type { AddonModForumStoredReply } from '../services/database';
import type { AddonModForumDiscussionItem } from '../types';

/**
 * The number of replies that the site has counted in each discussion. The same records are shown again and again, so
 * the replies that wait must be added to this number, and not to the last sum.
 */
const siteCounts = new WeakMap<AddonModForumDiscussionItem, number>();

/** Counts the replies that wait on the device among those of their discussions. */
export function addWaitingReplies(
  discussions: AddonModForumDiscussionItem[],
  replies: AddonModForumStoredReply[],
): void {
  const waiting = new Map<number, number>();
  for (const { discussionid } of replies) waiting.set(discussionid, (waiting.get(discussionid) ?? 0) + 1);

  for (const discussion of discussions) {
    const counted = siteCounts.get(discussion) ?? Number(discussion.numreplies);
    siteCounts.set(discussion, counted);
    discussion.numreplies = counted + (waiting.get(discussion.discussion) ?? 0);
  }
}
