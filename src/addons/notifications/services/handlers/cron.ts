/*
 * Turns the app's periodic run into an event and fetches nothing itself. A run goes on only when a
 * site is logged in, it is the one asked for, and it has the feature; the event then makes the
 * main menu's handler count again.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_NOTIFICATIONS_FEATURE_NAME, ADDON_NOTIFICATIONS_READ_CRON_EVENT } from '../../constants';

const MINUTE = 60_000;

/** Has the badge and the list look for new notifications. Phones are told of them by pushes, too. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsCronHandlerService implements CoreCronHandler {
  name = 'AddonNotificationsCronHandler';

  async execute(siteId?: string): Promise<void> {
    const site = CoreSites.getCurrentSite();
    // Without a siteId the current site is meant, so only a differing id stops the run.
    if (
      !site ||
      (siteId && !CoreSites.isCurrentSite(siteId)) ||
      site.isFeatureDisabled(ADDON_NOTIFICATIONS_FEATURE_NAME)
    )
      return;
    CoreEvents.trigger(ADDON_NOTIFICATIONS_READ_CRON_EVENT, {}, site.getId());
  }

  getInterval(): number {
    // In milliseconds: 600,000 on mobile and 60,000 elsewhere.
    return CorePlatform.isMobile() ? 10 * MINUTE : MINUTE;
  }

  isSync(): boolean {
    return false;
  }

  canManualSync(): boolean {
    return true;
  }
}

export const AddonNotificationsCronHandler = makeSingletonProxy(AddonNotificationsCronHandlerService);
