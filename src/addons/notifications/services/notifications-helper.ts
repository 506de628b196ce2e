/*
 * Works on what the provider has fetched, partly in place, so that pages holding the objects see
 * the result. Preferences have to pass formatPreferences before getProcessorComponents, which
 * relies on the index added there. Marking as read takes both listed notifications and push
 * payloads, tells the site, invalidates the stored list and then triggers the event that makes the
 * menu's badge count again.
 */
import { Injectable } from '@angular/core';
import { AddonMessageOutputDelegate } from '@/addons/messageoutput/services/messageoutput-delegate';
import type { CorePushNotificationPayload } from '@/core/features/pushnotifications/types';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_NOTIFICATIONS_READ_CHANGED_EVENT } from '../constants';
import type {
  AddonNotificationsFormattedNotification,
  AddonNotificationsPreferences,
  AddonNotificationsPreferencesComponent,
} from '../types';
import { AddonNotifications } from './notifications';

/** Prepares notifications for the pages. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsHelperProvider {
  /** Adds the ways of delivery by their names, so that the templates can find them. */
  formatPreferences(preferences: AddonNotificationsPreferences): AddonNotificationsPreferences {
    for (const processor of preferences.processors)
      processor.supported = AddonMessageOutputDelegate.hasHandler(processor.name, true);
    for (const notification of preferences.components.flatMap(({ notifications }) => notifications)) {
      notification.processorsByName = CoreUtils.arrayToObject(notification.processors, 'name');
    }
    return preferences;
  }

  /** What can come on one of the ways of delivery. */
  getProcessorComponents(
    processorName: string,
    components: AddonNotificationsPreferencesComponent[],
  ): AddonNotificationsPreferencesComponent[] {
    // Builds new components and leaves the given ones untouched. A component with no notification
    // for the processor drops out; without formatPreferences that would be every one.
    return components
      .map(({ displayname, notifications }) => ({
        displayname,
        notifications: notifications.filter(({ processorsByName }) => processorsByName?.[processorName]),
      }))
      .filter(({ notifications }) => notifications.length);
  }

  /** Answers whether the notification was unread. It counts as read also when the site could not be told. */
  async markNotificationAsRead(
    notification: AddonNotificationsFormattedNotification | CorePushNotificationPayload,
    siteId?: string,
  ): Promise<boolean> {
    // Listed notifications have `read`, push payloads don't, so a push goes on even if it was
    // marked before.
    if ('read' in notification && (notification.read || Number(notification.timeread) > 0)) return false;
    const { id, savedmessageid, site: ownSiteId } = notification as CorePushNotificationPayload;
    // The stored id wins: savedmessageid '9' with id '7' gives 9. With neither of them the result
    // is NaN, which the next check turns away.
    const notificationId = Number(savedmessageid || id);
    if (!notificationId) return false;

    const site = await CoreSites.getSite(ownSiteId || siteId);
    const time = CoreSiteClock.timestamp(site);
    await CoreUtils.ignoreErrors(AddonNotifications.markNotificationRead(notificationId, site.getId()));
    // Set although the request may have failed, so a second call with the same object returns
    // false at once.
    if ('read' in notification) Object.assign(notification, { read: true, timeread: time });

    // the next refresh asks the site in any case
    await CoreUtils.ignoreErrors(AddonNotifications.invalidateNotificationsList(site.getId()));
    // Comes after the invalidation, so a listener that loads the list again finds the stored one
    // already invalidated.
    CoreEvents.trigger(ADDON_NOTIFICATIONS_READ_CHANGED_EVENT, { id: notificationId, time }, site.getId());
    return true;
  }

  formatNotificationText(text: string): string {
    return text;
  }
}

export const AddonNotificationsHelper = makeSingletonProxy(AddonNotificationsHelperProvider);
