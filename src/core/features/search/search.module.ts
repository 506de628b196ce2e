/*
 * Connects the search with the rest of the app: its routes, the table of earlier searches, and the
 * handlers for the main menu and for links. The handlers are registered while the app starts,
 * whereas the page itself waits for its route.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import {
  CoreMainMenuRoutingModule,
  CoreMainMenuTabRoutingModule,
} from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreMainMenuDelegate } from '@/core/features/mainmenu/services/mainmenu-delegate';
import { CoreSearchGlobalSearchLinkHandler } from './services/handlers/global-search-link';
import { CORE_SEARCH_PAGE_NAME, CoreSearchMainMenuHandler } from './services/handlers/global-search-mainmenu';
import { SEARCH_HISTORY_SITE_SCHEMA } from './services/search-history-db';

/**
 * The same routes are used twice, inside the tabs and as children of the main menu.
 */
const SEARCH_ROUTES: Routes = [
  {
    path: CORE_SEARCH_PAGE_NAME,
    // The dynamic import keeps the page out of the code loaded at the start.
    loadChildren: async () => (await import('./search-lazy.module')).CoreSearchLazyModule,
  },
];

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild(SEARCH_ROUTES),
    CoreMainMenuRoutingModule.forChild({ children: SEARCH_ROUTES }),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [SEARCH_HISTORY_SITE_SCHEMA], multi: true },
    provideAppInitializer(() => {
      CoreMainMenuDelegate.registerHandler(CoreSearchMainMenuHandler);
      CoreContentLinksDelegate.registerHandler(CoreSearchGlobalSearchLinkHandler);
    }),
  ],
})
export class CoreSearchModule {}
