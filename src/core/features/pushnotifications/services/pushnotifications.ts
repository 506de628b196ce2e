import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';

/** Notifications that sites send while the app is closed. */
@Injectable({ providedIn: 'root' })
export class CorePushNotificationsProvider {
  /** How many notifications of a site the user has not seen yet. */
  async getSiteCounter(siteId: string): Promise<number> {
    void siteId;
    return 0; // none arrive yet
  }
}

export const CorePushNotifications = makeSingletonProxy(CorePushNotificationsProvider);
