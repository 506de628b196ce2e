/*
 * Copies references to some services onto window at start-up, provided that enableDevTools is set.
 */
import { CoreConstants } from '@/core/constants';
import { CorePushNotifications } from '@/core/features/pushnotifications/services/pushnotifications';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreCustomURLSchemes } from '@/core/services/custom-url-schemes';
import { CoreDB } from '@/core/services/db';
import { Device } from '@/core/singletons';

/** Makes services that are useful for debugging available in the console. */
export function prepareDevTools(): void {
  if (!CoreConstants.enableDevTools) return;
  // The keys become global names in the console and refer to the same objects that the app
  // imports, so a call there acts on the running app.
  Object.assign(window, {
    browser: Device,
    appProvider: CoreApp,
    configProvider: CoreConfig,
    dbProvider: CoreDB,
    urlSchemes: CoreCustomURLSchemes,
    pushNotifications: CorePushNotifications,
  });
}
