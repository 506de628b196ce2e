import type { Type } from '@angular/core';
import { CorePushNotificationsProvider } from './services/pushnotifications';
import { CorePushNotificationsDelegateService } from './services/pushnotifications-delegate';

/** What the scripts of site plugins can use of this feature. */
export const CORE_PUSHNOTIFICATIONS_SERVICES: Type<unknown>[] = [
  CorePushNotificationsProvider,
  CorePushNotificationsDelegateService,
];
