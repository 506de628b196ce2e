import { CORE_RATING_SAVED, CORE_RATING_SYNCED } from '@/core/features/rating/constants';
import { CoreSites } from '@/core/services/sites';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_FORUM_AUTO_SYNCED, ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT, ADDON_MOD_FORUM_MANUAL_SYNCED, type AddonModForumChangeDiscussionData,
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

interface RatedItem { component: string; ratingArea: string; contextLevel: string; instanceId: number; itemSetId: number }

/** Tells the page of a discussion what happens to it elsewhere. */
export function listenToDiscussion(shown: ShownDiscussion, { refresh, ratingsWait, discussionChanged }: Reactions): CoreEventObserver[] {
  const siteId = CoreSites.getCurrentSiteId();
  const userId = CoreSites.getCurrentSiteUserId();
  const isRated = ({ component, ratingArea, contextLevel, instanceId, itemSetId }: RatedItem): boolean => component === 'mod_forum'
    && ratingArea === 'post' && contextLevel === 'module' && instanceId === shown.cmId && itemSetId === shown.discussionId;

  return [
    CoreEvents.on(ADDON_MOD_FORUM_AUTO_SYNCED, (data) => {
      if (data.forumId === shown.forumId && data.discussionId === shown.discussionId && data.userId === userId) refresh();
    }, siteId),
    CoreEvents.on(ADDON_MOD_FORUM_MANUAL_SYNCED, (data) => {
      if (data.source !== 'discussion' && data.forumId === shown.forumId && data.userId === userId) refresh();
    }, siteId),
    CoreEvents.on(CORE_RATING_SAVED, (data) => {
      if (isRated(data)) ratingsWait(true);
    }, siteId),
    CoreEvents.on(CORE_RATING_SYNCED, (data) => {
      if (isRated(data)) ratingsWait(false);
    }, siteId),
    CoreEvents.on(ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT, (data) => {
      if (data.discussionId === shown.discussionId && (data.forumId === shown.forumId || data.cmId === shown.cmId)) discussionChanged(data);
    }, siteId),
  ];
}
