/*
 * Adds an entry to the site's preferences that leads to the page of notification preferences, the
 * same one that AddonNotificationsPreferencesLinkHandler opens for links.
 */
import { Injectable } from '@angular/core';
import type { CoreSettingsHandler, CoreSettingsHandlerData } from '@/core/features/settings/services/settings-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_NOTIFICATIONS_PAGE_NAME } from '../../constants';

/** The preferences of notifications among those of the site. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsSettingsHandlerService implements CoreSettingsHandler {
  static readonly PAGE_NAME = ADDON_NOTIFICATIONS_PAGE_NAME;

  name = 'AddonNotifications';
  priority = 500;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  /**
   * Nothing in it changes later, so a new object per call is enough; the main menu's handler has
   * to keep one for its badge.
   */
  getDisplayData(): CoreSettingsHandlerData {
    return {
      icon: 'fas-bell',
      title: 'addon.notifications.notifications',
      page: ADDON_NOTIFICATIONS_PAGE_NAME,
      class: 'addon-notifications-settings-handler',
    };
  }
}

export const AddonNotificationsSettingsHandler = makeSingletonProxy(AddonNotificationsSettingsHandlerService);
