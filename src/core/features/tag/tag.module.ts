/*
 * Connects the tag feature to the app at start-up: its routes are added to the main menu and to
 * its tabs, and its handlers for the menu and for links are registered.
 */
import { inject, NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import {
  CoreMainMenuRoutingModule,
  CoreMainMenuTabRoutingModule,
} from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreMainMenuDelegate } from '@/core/features/mainmenu/services/mainmenu-delegate';
import { CORE_TAG_PAGE_NAME } from './constants';
import { CoreTagIndexLinkHandler } from './services/handlers/index-link';
import { CoreTagMainMenuHandler } from './services/handlers/mainmenu';
import { CoreTagSearchLinkHandler } from './services/handlers/search-link';
import { CoreTagAreaDelegateService } from './services/tag-area-delegate';

/**
 * The import has to stay dynamic, as this is what keeps the pages out of the code loaded at the
 * start. Both routing modules below share these routes.
 */
const TAG_ROUTES: Routes = [
  { path: CORE_TAG_PAGE_NAME, loadChildren: async () => (await import('./tag-lazy.module')).CoreTagLazyModule },
];

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild(TAG_ROUTES),
    CoreMainMenuRoutingModule.forChild({ children: TAG_ROUTES }),
  ],
  providers: [
    provideAppInitializer(() => {
      // created at the start, as it has to notice the first login
      inject(CoreTagAreaDelegateService);
      CoreMainMenuDelegate.registerHandler(CoreTagMainMenuHandler);
      CoreContentLinksDelegate.registerHandler(CoreTagIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(CoreTagSearchLinkHandler);
    }),
  ],
})
export class CoreTagModule {}
