/*
 * Answers clicks on notifications about forum posts. handles accepts those that have an address or
 * a discussion id; handleClick then takes the discussion and the post from the address and the
 * custom data, invalidates the stored posts of the discussion and goes to its page on the site of
 * the notification.
 */
import { Injectable } from '@angular/core';
import type { CorePushNotificationsClickHandler } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import type { CorePushNotificationPayload } from '@/core/features/pushnotifications/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_FORUM_FEATURE_NAME, ADDON_MOD_FORUM_PAGE_NAME } from '../../constants';
import { postIdOf } from './post-anchor';

/** Opens the discussion in which somebody has written. */
@Injectable({ providedIn: 'root' })
export class AddonModForumPushClickHandlerService implements CorePushNotificationsClickHandler {
  name = 'AddonModForumPushClickHandler';
  priority = 200;
  featureName = ADDON_MOD_FORUM_FEATURE_NAME;

  async handles({
    notif,
    kestrocomponent,
    name,
    contexturl,
    customdata,
  }: CorePushNotificationPayload): Promise<boolean> {
    return (
      CoreUtils.isTrueOrOne(notif) &&
      kestrocomponent === 'mod_forum' &&
      name === 'posts' &&
      !!(contexturl || customdata?.discussionid)
    );
  }

  async handleClick({ contexturl = '', customdata = {}, courseid, site }: CorePushNotificationPayload): Promise<void> {
    const { d } = CoreUrlUtils.extractUrlParams(contexturl) as { d?: string };
    // The address wins over the custom data. If neither has an id, Number gives NaN and nothing is
    // opened.
    const discussionId = Number(d ?? customdata.discussionid);
    if (!discussionId) return;

    // NaN when no post is named; spreading that below adds no key, so params then has no postId.
    const postId = Number(customdata.postid ?? postIdOf(contexturl));
    const params = {
      forumId: Number(customdata.instance),
      cmId: Number(customdata.cmid) || undefined,
      courseId: Number(courseid),
      ...(postId && { postId }),
    };
    const { AddonModForum } = await import('../forum');
    // Awaited before the page opens, so that it doesn't show the stored discussion without the new
    // post; a failure here doesn't keep it from opening.
    await CoreUtils.ignoreErrors(AddonModForum.invalidateDiscussionPosts(discussionId, undefined, site));
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_FORUM_PAGE_NAME}/discussion/${discussionId}`, {
      siteId: site,
      params,
    });
  }
}

export const AddonModForumPushClickHandler = makeSingletonProxy(AddonModForumPushClickHandlerService);
