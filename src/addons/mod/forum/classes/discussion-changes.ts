/*
 * Changes one switch of a discussion on the site, then announces the new state by an event for the
 * current site and a toast. Errors are shown here and not thrown, so callers must check the answer
 * for undefined.
 */
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT } from '../constants';
import { AddonModForum } from '../services/forum';

/** What can be switched of a discussion. */
export type AddonModForumDiscussionSwitch = 'locked' | 'pinned' | 'starred';

export interface AddonModForumDiscussionIds {
  discussionId: number;
  forumId: number;
  cmId: number;
}

const TOASTS: Record<AddonModForumDiscussionSwitch, string> = {
  locked: 'addon.mod_forum.lockupdated',
  pinned: 'addon.mod_forum.pinupdated',
  starred: 'addon.mod_forum.favouriteupdated',
};

/**
 * Locks, pins or stars a discussion, or the reverse, and tells everybody. Answers the new state, or nothing when it
 * went wrong.
 */
export async function changeDiscussion(
  name: AddonModForumDiscussionSwitch,
  isOn: boolean,
  { discussionId, forumId, cmId }: AddonModForumDiscussionIds,
): Promise<boolean | undefined> {
  const modal = await CoreDomUtils.showModalLoading('core.sending', true);
  try {
    let state = isOn;
    // Locking takes its state from the site's answer, which can differ from the request. For the
    // other two, a call that succeeds leaves `isOn` as the state.
    if (name === 'locked') ({ locked: state } = await AddonModForum.setLockState(forumId, discussionId, isOn));
    else if (name === 'pinned') await AddonModForum.setPinState(discussionId, isOn);
    else await AddonModForum.toggleFavouriteState(discussionId, isOn);

    // The key follows the switch: pinning adds `pinned: true`, unstarring `starred: false`.
    // Listeners can tell by it what has changed.
    const data = { forumId, discussionId, cmId, [name]: state };
    CoreEvents.trigger(ADDON_MOD_FORUM_CHANGE_DISCUSSION_EVENT, data, CoreSites.getCurrentSiteId());
    void CoreDomUtils.showToast(TOASTS[name], true);
    return state;
  } catch (error) {
    void CoreDomUtils.showErrorModal(error);
    // Not false, which is the valid answer after unlocking, unpinning or unstarring.
    return undefined;
  } finally {
    void modal.dismiss();
  }
}
