/*
 * Turns events of a site about syncs, ratings and changed discussions into three callbacks for the
 * discussion page. The handlers compare each event with `shown` when it arrives, so ids that the
 * page learns later still count. The caller owns the returned observers and has to turn them off.
 */
import { watchWaitingRatings } from '@/core/features/rating/classes/watch-waiting-ratings';
import { CoreSites } from '@/core/services/sites';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_FORUM_AUTO_SYNCED,
  ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT,
  ADDON_MOD_FORUM_MANUAL_SYNCED,
  type AddonModForumChangeDiscussionData,
} from '../../constants';

/** What the page shows, as far as it is known by now. */
interface ShownDiscussion {
  discussionId: number;
  forumId?: number;
  cmId?: number;
}

interface Reactions {
  refresh(): void;
  ratingsWait(doThey: boolean): void;
  discussionChanged(data: AddonModForumChangeDiscussionData): void;
}

/** Tells the page of a discussion what happens to it elsewhere. */
export function listenToDiscussion(
  shown: ShownDiscussion,
  { refresh, ratingsWait, discussionChanged }: Reactions,
): CoreEventObserver[] {
  const siteId = CoreSites.getCurrentSiteId();
  const userId = CoreSites.getCurrentSiteUserId();

  return [
    CoreEvents.on(
      ADDON_MOD_FORUM_AUTO_SYNCED,
      (data) => {
        // An automatic sync counts only if forum, discussion and user all match.
        if (data.forumId === shown.forumId && data.discussionId === shown.discussionId && data.userId === userId)
          refresh();
      },
      siteId,
    ),
    CoreEvents.on(
      ADDON_MOD_FORUM_MANUAL_SYNCED,
      (data) => {
        // The page itself triggers this event with the source 'discussion' and loads the posts
        // afterwards, so reacting to it would load them twice.
        if (data.source !== 'discussion' && data.forumId === shown.forumId && data.userId === userId) refresh();
      },
      siteId,
    ),
    ...watchWaitingRatings(
      'mod_forum',
      'post',
      () => ({ cmId: shown.cmId, itemSetId: shown.discussionId }),
      ratingsWait,
      siteId,
    ),
    CoreEvents.on(
      ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT,
      (data) => {
        // One matching id is enough: with forumId 7 and no cmId yet, the page still accepts an
        // event for forum 7.
        if (data.discussionId === shown.discussionId && (data.forumId === shown.forumId || data.cmId === shown.cmId))
          discussionChanged(data);
      },
      siteId,
    ),
  ];
}
