/*
 * Decides what happens when a pushed notification is tapped. handles answers whether this handler
 * takes it and, on the way, may start marking it as read. handleClick then goes through the
 * possible targets in a fixed order and stops at the first that works: extended text, appurl,
 * contexturl, and finally the list of notifications.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHelper } from '@/core/features/contentlinks/services/contentlinks-helper';
import type { CorePushNotificationsClickHandler } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import type { CorePushNotificationPayload } from '@/core/features/pushnotifications/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_NOTIFICATIONS_FEATURE_NAME, ADDON_NOTIFICATIONS_PAGE_NAME } from '../../constants';

/** Opens notifications that no other feature knows. It is asked for all of them, and so notes that they were read. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsPushClickHandlerService implements CorePushNotificationsClickHandler {
  name = 'AddonNotificationsPushClickHandler';
  priority = 0;
  featureName = ADDON_NOTIFICATIONS_FEATURE_NAME;

  async handles(notification: CorePushNotificationPayload): Promise<boolean> {
    // Returns before the marking, so a payload without component is taken but not marked here.
    if (!notification.kestrocomponent) return true;
    if (!CoreUtils.isTrueOrOne(notification.notif)) return false;
    // Not awaited, so the answer doesn't have to wait for the request to the site.
    void this.markAsRead(notification);
    return true;
  }

  async markAsRead(notification: CorePushNotificationPayload): Promise<void> {
    const { AddonNotificationsHelper } = await import('../notifications-helper');
    // the notification is opened even if this fails
    await CoreUtils.ignoreErrors(AddonNotificationsHelper.markNotificationAsRead(notification));
  }

  async handleClick(notification: CorePushNotificationPayload): Promise<void> {
    const {
      customdata: { extendedtext, appurl, appurlopenin } = {},
      contexturl,
      title = '',
      site: siteId,
    } = notification;
    // Text to show wins over any link in the payload.
    if (extendedtext) {
      await CoreTextUtils.viewText(title, extendedtext, {
        displayCopyButton: true,
        modalOptions: { cssClass: 'core-modal-fullscreen' },
      });
      return;
    }

    // links are opened with the account that has got the notification
    const username = siteId && (await CoreUtils.ignoreErrors(CoreSites.getSite(siteId)))?.getInfo()?.username;
    // 'inapp' and 'browser' end the search here. With another value or none the app tries to
    // handle the link itself, and if it can't, contexturl gets its turn.
    if (appurl) {
      if (appurlopenin === 'inapp') return void CoreUtils.openInApp(appurl);
      if (appurlopenin === 'browser') return CoreUtils.openInBrowser(appurl);
      if (await CoreContentLinksHelper.handleLink(appurl, username, true, true)) return;
    }
    if (contexturl && (await CoreContentLinksHelper.handleLink(contexturl, username))) return;

    const { AddonNotifications } = await import('../notifications');
    // if this fails, the stored list is shown
    await CoreUtils.ignoreErrors(AddonNotifications.invalidateNotificationsList(siteId));
    // Opens the list first and has the navigation go on from there to the notification, which gets
    // the whole payload as a parameter.
    await CoreNavigator.navigateToSitePath(`${ADDON_NOTIFICATIONS_PAGE_NAME}/list`, {
      siteId,
      preferCurrentTab: false,
      nextNavigation: { path: '../notification', options: { params: { notification } } },
    });
  }
}

export const AddonNotificationsPushClickHandler = makeSingletonProxy(AddonNotificationsPushClickHandlerService);
