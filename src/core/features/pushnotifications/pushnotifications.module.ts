/*
 * Adds the table of registered devices to the site schemas, and while the app starts hands both
 * background tasks to the cron delegate before it sets up push notifications.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { PUSH_NOTIFICATIONS_SITE_SCHEMA } from './services/database';
import { CorePushNotificationsRegisterCronHandler } from './services/handlers/register-cron';
import { CorePushNotificationsUnregisterCronHandler } from './services/handlers/unregister-cron';
import { CorePushNotifications } from './services/pushnotifications';

@NgModule({
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [PUSH_NOTIFICATIONS_SITE_SCHEMA], multi: true },
    provideAppInitializer(() => {
      CoreCronDelegate.register(CorePushNotificationsRegisterCronHandler);
      CoreCronDelegate.register(CorePushNotificationsUnregisterCronHandler);
      // Angular waits for this promise, so the start lasts until the badge database and the
      // channel are ready or have failed.
      return CorePushNotifications.initialize();
    }),
  ],
})
export class CorePushNotificationsModule {}
