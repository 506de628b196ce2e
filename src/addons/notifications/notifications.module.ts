/*
 * Connects the notifications to the rest of the app at startup, while their pages are loaded on
 * demand. One set of routes serves the main menu and its tabs, and another puts the preferences
 * among those of the site. The app initializer then registers the handlers with their delegates
 * and starts the one for the main menu.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import {
  CoreMainMenuRoutingModule,
  CoreMainMenuTabRoutingModule,
} from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreMainMenuDelegate } from '@/core/features/mainmenu/services/mainmenu-delegate';
import { CorePushNotificationsDelegate } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreSettingsDelegate } from '@/core/features/settings/services/settings-delegate';
import { CoreSitePreferencesRoutingModule } from '@/core/features/settings/settings-site-routing.module';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { ADDON_NOTIFICATIONS_PAGE_NAME } from './constants';
import { AddonNotificationsCronHandler } from './services/handlers/cron';
import { AddonNotificationsMainMenuHandler } from './services/handlers/mainmenu';
import { AddonNotificationsLinkHandler } from './services/handlers/notifications-link';
import { AddonNotificationsPreferencesLinkHandler } from './services/handlers/preferences-link';
import { AddonNotificationsPushClickHandler } from './services/handlers/push-click';
import { AddonNotificationsSettingsHandler } from './services/handlers/settings';

/**
 * Both main menu registrations below take this array, so path and module can't differ between
 * them.
 */
const ROUTES = [
  {
    path: ADDON_NOTIFICATIONS_PAGE_NAME,
    loadChildren: async () => (await import('./notifications-lazy.module')).AddonNotificationsLazyModule,
  },
];

@NgModule({
  imports: [
    CoreMainMenuRoutingModule.forChild(ROUTES),
    CoreMainMenuTabRoutingModule.forChild(ROUTES),
    CoreSitePreferencesRoutingModule.forChild([
      {
        path: ADDON_NOTIFICATIONS_PAGE_NAME,
        // The path is the same as that of the tab, but it is registered among the site preferences
        // and leads to another module.
        loadChildren: async () =>
          (await import('./notifications-settings-lazy.module')).AddonNotificationsSettingsLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      // The handlers are registered here and not in the lazy modules, because a push click or a
      // link can come before the user has opened the tab.
      CoreMainMenuDelegate.registerHandler(AddonNotificationsMainMenuHandler);
      CoreCronDelegate.register(AddonNotificationsCronHandler);
      CorePushNotificationsDelegate.registerClickHandler(AddonNotificationsPushClickHandler);
      CoreSettingsDelegate.registerHandler(AddonNotificationsSettingsHandler);
      CoreContentLinksDelegate.registerHandler(AddonNotificationsLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonNotificationsPreferencesLinkHandler);
      // The callback returns nothing, so Angular doesn't hold up the start of the app for work
      // that goes on after this call.
      AddonNotificationsMainMenuHandler.initialize();
    }),
  ],
})
export class AddonNotificationsModule {}
