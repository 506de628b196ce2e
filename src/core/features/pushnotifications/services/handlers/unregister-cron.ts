import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { CorePushNotifications } from '../pushnotifications';

const INTERVAL = 300_000;

/** Tells sites that an account was deleted from the device, if that was not possible at the time. */
@Injectable({ providedIn: 'root' })
export class CorePushNotificationsUnregisterCronHandlerService implements CoreCronHandler {
  name = 'CorePushNotificationsUnregisterCronHandler';

  async execute(siteId?: string): Promise<void> {
    await CorePushNotifications.retryUnregisters(siteId);
  }

  getInterval(): number {
    return INTERVAL;
  }
}

export const CorePushNotificationsUnregisterCronHandler = makeSingletonProxy(
  CorePushNotificationsUnregisterCronHandlerService,
);
