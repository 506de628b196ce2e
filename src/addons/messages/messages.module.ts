/*
 * Connects messaging to the rest of the app at startup: its routes, the database tables, and the
 * handlers for menu, links, notifications, profiles, settings and background work. The pages
 * themselves are loaded later, on the way to them, while the handlers have to be there from the
 * start, since a link or a notification may come before messaging was ever opened. It also listens
 * for the return of the connection and then sends what waited on the device.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import {
  CoreMainMenuRoutingModule,
  CoreMainMenuTabRoutingModule,
} from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreMainMenuDelegate } from '@/core/features/mainmenu/services/mainmenu-delegate';
import { CorePushNotificationsDelegate } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreSettingsDelegate } from '@/core/features/settings/services/settings-delegate';
import { CoreSitePreferencesRoutingModule } from '@/core/features/settings/settings-site-routing.module';
import { CoreUserDelegate } from '@/core/features/user/services/user-delegate';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { ADDON_MESSAGES_PAGE_NAME } from './constants';
import { ADDON_MESSAGES_SCHEMA } from './services/database';
import { AddonMessagesContactRequestLinkHandler } from './services/handlers/contact-request-link';
import { AddonMessagesDiscussionLinkHandler } from './services/handlers/discussion-link';
import { AddonMessagesIndexLinkHandler } from './services/handlers/index-link';
import { AddonMessagesMainMenuHandler } from './services/handlers/mainmenu';
import { AddonMessagesPushClickHandler } from './services/handlers/push-click';
import { AddonMessagesSettingsHandler } from './services/handlers/settings';
import { AddonMessagesSyncCronHandler } from './services/handlers/sync-cron';
import { AddonMessagesSendMessageUserHandler } from './services/handlers/user-send-message';

/**
 * Given to both the main menu and its tabs below, so the same pages can be reached in either
 * place.
 */
const ROUTES = [
  {
    path: ADDON_MESSAGES_PAGE_NAME,
    // Runs on the first navigation to the path; until then the pages and what they import cost the
    // start nothing.
    loadChildren: async () => (await import('./messages-lazy.module')).AddonMessagesLazyModule,
  },
];

/** Sends what was written without a connection. */
async function sendOfflineMessages(): Promise<void> {
  // Imported here and not at the top, as the start of the app doesn't need it. Later calls get the
  // module that is already loaded.
  const { AddonMessagesSync } = await import('./services/messages-sync');
  // Awaited, so that an error reaches the caller, which ignores it along with a failed import.
  await AddonMessagesSync.syncAllDiscussions(undefined, true);
}

@NgModule({
  imports: [
    CoreMainMenuRoutingModule.forChild(ROUTES),
    CoreMainMenuTabRoutingModule.forChild(ROUTES),
    CoreSitePreferencesRoutingModule.forChild([
      {
        path: ADDON_MESSAGES_PAGE_NAME,
        // The same path as the pages have, but among the site preferences, where it leads to the
        // settings instead.
        loadChildren: async () => (await import('./messages-settings-lazy.module')).AddonMessagesSettingsLazyModule,
      },
    ]),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_MESSAGES_SCHEMA], multi: true },
    provideAppInitializer(() => {
      // The initializer returns nothing, so the app doesn't wait for any sending. The subscription
      // is never ended, as it is meant to last as long as the app.
      CoreMainMenuDelegate.registerHandler(AddonMessagesMainMenuHandler);
      // The same handler serves the menu and the background work, so it is registered with both
      // delegates.
      CoreCronDelegate.register(AddonMessagesMainMenuHandler);
      CoreCronDelegate.register(AddonMessagesSyncCronHandler);
      CoreSettingsDelegate.registerHandler(AddonMessagesSettingsHandler);
      // One handler for each kind of link: to the messages as a whole, to a discussion and to
      // contact requests.
      [
        AddonMessagesIndexLinkHandler,
        AddonMessagesDiscussionLinkHandler,
        AddonMessagesContactRequestLinkHandler,
      ].forEach((handler) => CoreContentLinksDelegate.registerHandler(handler));
      CorePushNotificationsDelegate.registerClickHandler(AddonMessagesPushClickHandler);
      // Gives the profiles of other users their way into a conversation.
      CoreUserDelegate.registerHandler(AddonMessagesSendMessageUserHandler);
      // if this fails, the next sync in the background sends them
      CoreNetwork.onConnectShouldBeStable().subscribe(() =>
        Zone.run(() => void CoreUtils.ignoreErrors(sendOfflineMessages())),
      );
    }),
  ],
})
export class AddonMessagesModule {}
