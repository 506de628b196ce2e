/*
 * Leads from a tapped push to the conversation it is about. `handles` first decides whether the
 * push belongs here; `handleClick` then invalidates the cached discussions, works out the path of
 * the conversation and opens the messages page with that path as the next step. The same payload
 * passes through all of this, so its `site` decides both where availability is checked and where
 * the navigation goes.
 */
import { Injectable } from '@angular/core';
import type {
  CorePushNotificationPayload,
  CorePushNotificationsClickHandler,
} from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreNavigator } from '@/core/services/navigator';
import type { CoreSiteNavigationOptions } from '@/core/services/navigator/types';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MESSAGES_FEATURE_NAME, ADDON_MESSAGES_PAGE_NAME } from '../../constants';
import { hasGroupMessagingInSite, isMessagingEnabled } from '../availability';

/** Opens the conversation of a message that was pushed to the device. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesPushClickHandlerService implements CorePushNotificationsClickHandler {
  name = 'AddonMessagesPushClickHandler';
  priority = 200;
  featureName = ADDON_MESSAGES_FEATURE_NAME;

  async handles({ notif, name, site }: CorePushNotificationPayload): Promise<boolean> {
    // Pushes flagged as notifications are left to others, except contact requests: `notif` 1 with
    // the name `messagecontactrequests` still goes on to the check below.
    if (CoreUtils.isTrueOrOne(notif) && name !== 'messagecontactrequests') return false;
    return isMessagingEnabled(site);
  }

  async handleClick(notification: CorePushNotificationPayload): Promise<void> {
    const { site: siteId } = notification;
    const { AddonMessages } = await import('../messages');
    // Done before navigating, so that the pages opened next don't rely on the old list. A failure
    // here must not keep the tap from opening anything.
    await CoreUtils.ignoreErrors(AddonMessages.invalidateDiscussionsCache(siteId));
    const nextNavigation = await this.getConversation(notification);
    await CoreNavigator.navigateToSitePath(ADDON_MESSAGES_PAGE_NAME, {
      siteId,
      preferCurrentTab: false,
      nextNavigation,
    });
  }

  /**
   * The path of the conversation. Its parameters tell the list beside it which conversation is open: without them, the
   * list would choose another one.
   */
  private async getConversation({
    convid,
    userfromid,
    site,
  }: CorePushNotificationPayload): Promise<CoreSiteNavigationOptions['nextNavigation']> {
    // The conversation goes first, but its id is used only where the site has group messaging.
    // Otherwise the sender decides: `convid` "12" gives `discussion/12`, `userfromid` "7" alone
    // gives `discussion/user/7`.
    if (convid && (await hasGroupMessagingInSite(site))) {
      const conversationId = Number(convid);
      return { path: `discussion/${conversationId}`, options: { params: { conversationId } } };
    }
    // Without a sender there is no next step, and just the messages page opens.
    if (!userfromid) return undefined;
    const userId = Number(userfromid);
    return { path: `discussion/user/${userId}`, options: { params: { userId } } };
  }
}

export const AddonMessagesPushClickHandler = makeSingletonProxy(AddonMessagesPushClickHandlerService);
