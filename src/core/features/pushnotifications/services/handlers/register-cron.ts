/*
 * Repeats the registration of the device for one site by way of the push notifications service,
 * which does the actual work; a run without a site id, or before the device can register, does
 * nothing.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { CorePushNotifications } from '../pushnotifications';

const INTERVAL = 86_400_000;

/** Registers the device again on a site when the user syncs that site in the settings. */
@Injectable({ providedIn: 'root' })
export class CorePushNotificationsRegisterCronHandlerService implements CoreCronHandler {
  name = 'CorePushNotificationsRegisterCronHandler';

  async execute(siteId?: string): Promise<void> {
    // The `true` has the device removed from the site and added again, even when nothing has
    // changed.
    if (siteId && CorePushNotifications.canRegisterOnKestro())
      await CorePushNotifications.registerDeviceOnKestro(siteId, true);
  }

  getInterval(): number {
    return INTERVAL;
  }

  isSync(): boolean {
    return false;
  }

  canManualSync(): boolean {
    return true;
  }
}

export const CorePushNotificationsRegisterCronHandler = makeSingletonProxy(
  CorePushNotificationsRegisterCronHandlerService,
);
