/*
 * Connects the list of a forum to the events of its site: syncs, new discussions, replies, changed
 * discussions and ratings. Each handler checks where needed that the event concerns this forum,
 * and then calls a public method of the component. The observers are returned to the caller, which
 * must switch them off when the component is destroyed.
 */
import { watchWaitingRatings } from '@/core/features/rating/classes/watch-waiting-ratings';
import { CoreUtils } from '@/core/services/utils';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import {
  ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT,
  ADDON_MOD_FORUM_MANUAL_SYNCED,
  ADDON_MOD_FORUM_NEW_DISCUSSION_EVENT,
  ADDON_MOD_FORUM_REPLY_DISCUSSION_EVENT,
} from '../../constants';
import { AddonModForum } from '../../services/forum';
import type { AddonModForumRecord } from '../../types';
import type { AddonModForumIndexComponent } from './index';

interface Listener {
  siteId: string;
  component: AddonModForumIndexComponent;
  cmId: number;
  /**
   * A function rather than a value, because listening starts before the forum is loaded.
   */
  forum(): AddonModForumRecord | undefined;
}

/** Tells the list of a forum what happens elsewhere in the app. */
export function listenToForum({ siteId, component, cmId, forum }: Listener): CoreEventObserver[] {
  // One match is enough. Until the forum is loaded its id is undefined, and the course module
  // alone decides.
  const isMeant = (data: { forumId: number; cmId: number }): boolean =>
    data.forumId === forum()?.id || data.cmId === cmId;

  return [
    CoreEvents.on(ADDON_MOD_FORUM_MANUAL_SYNCED, (data) => component.syncedElsewhere(data), siteId),
    CoreEvents.on(
      ADDON_MOD_FORUM_NEW_DISCUSSION_EVENT,
      (data) => {
        if (isMeant(data)) void component.discussionAdded(data);
      },
      siteId,
    ),
    CoreEvents.on(
      ADDON_MOD_FORUM_REPLY_DISCUSSION_EVENT,
      (data) => {
        if (isMeant(data)) void component.discussionAnswered();
      },
      siteId,
    ),
    CoreEvents.on(
      ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT,
      async ({ discussionId, locked, pinned, starred, deleted, post, ...data }) => {
        const { id } = forum() ?? {};
        const { source } = component;
        if (!id || !isMeant(data)) return;
        // Done even when the discussion is not among the items shown, so that a later load does
        // not bring back the old state from the cache.
        await CoreUtils.ignoreErrors(AddonModForum.invalidateDiscussionsList(id));

        const changed = component.discussionsItems.find(
          (item) => source.isOnlineDiscussion(item) && item.discussion === discussionId,
        );
        // Fields that the event leaves undefined are skipped: locking a discussion must not wipe
        // its pin or star.
        if (changed)
          Object.entries({ locked, pinned, starred }).forEach(
            ([name, value]) => value !== undefined && Object.assign(changed, { [name]: value }),
          );
        // A deleted post with a parent is just a reply, so the list is only refreshed. Without a
        // parent, the whole discussion is gone.
        if (deleted && !post?.parentid) await component.discussionDeleted(discussionId);
        else if (deleted || changed) await component.refreshList();
      },
      siteId,
    ),
    ...watchWaitingRatings(
      'mod_forum',
      'post',
      () => ({ cmId }),
      (doThey) => void component.ratingsChanged(doThey),
      siteId,
    ),
  ];
}
