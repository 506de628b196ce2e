/*
 * Keeps one data object for the menu and changes its badge in place as counts arrive. Events and
 * pushes lead to updateBadge, which asks for the count, stores it for the app's icon under the
 * site it belongs to, and then hands it to the badge. The current site may change during these
 * awaits, so the site is checked again before the visible data is touched.
 */
import { Injectable } from '@angular/core';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { CorePushNotificationsMenuBadge } from '@/core/features/pushnotifications/classes/menu-badge';
import { CorePushNotifications } from '@/core/features/pushnotifications/services/pushnotifications';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import {
  ADDON_NOTIFICATIONS_PAGE_NAME,
  ADDON_NOTIFICATIONS_READ_CHANGED_EVENT,
  ADDON_NOTIFICATIONS_READ_CRON_EVENT,
} from '../../constants';

/** Name under which the number counts for the badge of the app's icon. */
const COUNTER_NAME = 'AddonNotificationsMainMenuHandlerService';

/** The notifications as a tab of the main menu, with the number of unread ones. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsMainMenuHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = ADDON_NOTIFICATIONS_PAGE_NAME;

  name = 'AddonNotifications';
  priority = 600;

  private readonly data: CoreMainMenuHandlerData = {
    icon: 'fas-bell',
    title: 'addon.notifications.notifications',
    page: ADDON_NOTIFICATIONS_PAGE_NAME,
    class: 'addon-notifications-handler',
    showBadge: true,
    badge: '',
    badgeA11yText: 'addon.notifications.unreadnotification',
    loading: true,
  };

  /**
   * Has to stand below `data`: fields are initialised in order, and the badge is given that very
   * object.
   */
  private readonly badge = new CorePushNotificationsMenuBadge(COUNTER_NAME, this.data, (siteId) =>
    this.updateBadge(siteId),
  );

  /** To be called once, when the app starts. */
  initialize(): void {
    CoreEvents.onMultiple(
      [ADDON_NOTIFICATIONS_READ_CHANGED_EVENT, ADDON_NOTIFICATIONS_READ_CRON_EVENT],
      ({ siteId }) => void this.updateBadge(siteId),
    );
    this.badge.followPushes(({ notif }) => CoreUtils.isTrueOrOne(notif));
  }

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getDisplayData(): CoreMainMenuHandlerData {
    return this.badge.getDisplayData();
  }

  /** Counts again. Never rejects. */
  async updateBadge(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    // No site is logged in and none was named, so there is nothing to count.
    if (!siteId) return;
    try {
      const { AddonNotifications } = await import('../notifications');
      const { count: value, hasMore } = await AddonNotifications.getUnreadNotificationsCount(undefined, siteId);
      // Done for the given site whether it is current or not: the icon's number for one site can
      // change while the tab shows another's.
      await CorePushNotifications.updateAddonCounter(COUNTER_NAME, value, siteId);
      this.badge.set(value, hasMore, siteId);
    } catch {
      // Reached when the import or the storing fails, since a failed count comes back as 0 instead
      // of an error.
      if (CoreSites.isCurrentSite(siteId)) this.data.badge = '';
    }
    if (CoreSites.isCurrentSite(siteId)) this.data.loading = false;
  }
}

export const AddonNotificationsMainMenuHandler = makeSingletonProxy(AddonNotificationsMainMenuHandlerService);
