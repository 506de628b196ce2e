/*
 * Connects badges to the app while it starts. The pages stay in a bundle of their own behind the
 * route, but the handlers are imported directly, since the delegates have to know them before any
 * badge page is opened.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CorePushNotificationsDelegate } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import { CoreUserDelegate } from '@/core/features/user/services/user-delegate';
import { ADDON_BADGES_PAGE_NAME } from './constants';
import { AddonBadgesBadgeLinkHandler } from './services/handlers/badge-link';
import { AddonBadgesMyBadgesLinkHandler } from './services/handlers/mybadges-link';
import { AddonBadgesPushClickHandler } from './services/handlers/push-click';
import { AddonBadgesUserHandler } from './services/handlers/user';

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      {
        path: ADDON_BADGES_PAGE_NAME,
        // The dynamic import keeps the pages out of the first bundle. A static import of that
        // module anywhere in the startup code would undo this.
        loadChildren: async () => (await import('./badges-lazy.module')).AddonBadgesLazyModule,
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      // Registered in an app initializer, so the handlers are there before the first link or
      // notification is dealt with.
      CoreContentLinksDelegate.registerHandler(AddonBadgesMyBadgesLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonBadgesBadgeLinkHandler);
      CoreUserDelegate.registerHandler(AddonBadgesUserHandler);
      CorePushNotificationsDelegate.registerClickHandler(AddonBadgesPushClickHandler);
    }),
  ],
})
export class AddonBadgesModule {}
