import type { Type } from '@angular/core';
import { AddonNotificationsProvider } from './services/notifications';
import { AddonNotificationsHelperProvider } from './services/notifications-helper';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_NOTIFICATIONS_SERVICES: Type<unknown>[] = [
  AddonNotificationsProvider,
  AddonNotificationsHelperProvider,
];
