import { Injectable } from '@angular/core';
import { MAIN_MENU_HANDLER_BADGE_UPDATED } from '@/core/features/mainmenu/constants';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { CorePushNotifications } from '@/core/features/pushnotifications/services/pushnotifications';
import { CorePushNotificationsDelegate } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { afterFirstContent } from '@/core/singletons/first-content';
import { ADDON_NOTIFICATIONS_PAGE_NAME, ADDON_NOTIFICATIONS_READ_CHANGED_EVENT, ADDON_NOTIFICATIONS_READ_CRON_EVENT } from '../../constants';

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

  private counting?: Promise<void>;

  /** To be called once, when the app starts. */
  initialize(): void {
    CoreEvents.onMultiple([ADDON_NOTIFICATIONS_READ_CHANGED_EVENT, ADDON_NOTIFICATIONS_READ_CRON_EVENT], ({ siteId }) => void this.updateBadge(siteId));
    CoreEvents.on(CoreEvents.LOGOUT, () => {
      this.counting = undefined; // that was for the account that was left
      Object.assign(this.data, { badge: '', loading: true });
    });
    CorePushNotificationsDelegate.on('receive').subscribe(({ notif, site }) => {
      if (CoreUtils.isTrueOrOne(notif) && CoreSites.isCurrentSite(site)) void this.updateBadge(site);
    });
    CorePushNotificationsDelegate.registerCounterHandler(COUNTER_NAME);
  }

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getDisplayData(): CoreMainMenuHandlerData {
    if (this.data.loading) {
      this.counting ??= afterFirstContent().then(() => this.updateBadge()).finally(() => { this.counting = undefined; });
    }
    return this.data;
  }

  /** Counts again. The tab is that of the current site; of others only the number is kept. Never rejects. */
  async updateBadge(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    if (!siteId) return;
    let badge = '';
    try {
      const { AddonNotifications } = await import('../notifications');
      const { count: value, hasMore } = await AddonNotifications.getUnreadNotificationsCount(undefined, siteId);
      if (value) badge = `${value}${hasMore ? '+' : ''}`;
      await CorePushNotifications.updateAddonCounter(COUNTER_NAME, value, siteId);
      CoreEvents.trigger(MAIN_MENU_HANDLER_BADGE_UPDATED, { handler: COUNTER_NAME, value }, siteId);
    } catch {
      badge = '';
    }
    if (CoreSites.isCurrentSite(siteId)) Object.assign(this.data, { badge, loading: false });
  }
}

export const AddonNotificationsMainMenuHandler = makeSingletonProxy(AddonNotificationsMainMenuHandlerService);
