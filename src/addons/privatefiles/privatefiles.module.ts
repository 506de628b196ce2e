/*
 * Makes the private files known to the app at its start: their routes, their database schema,
 * their entry for users and their sync. The page itself stays in a module that is loaded later.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import {
  CoreMainMenuRoutingModule,
  CoreMainMenuTabRoutingModule,
} from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreUserDelegate } from '@/core/features/user/services/user-delegate';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { ADDON_PRIVATEFILES_PAGE_NAME } from './constants';
import { ADDON_PRIVATEFILES_SCHEMA } from './services/database';
import { AddonPrivateFilesSyncCronHandler } from './services/handlers/sync-cron';
import { AddonPrivateFilesUserHandler } from './services/handlers/user';

/**
 * Used for the tabs and for the main menu alike, so the page can be opened in both places.
 */
const FILES_ROUTES: Routes = [
  {
    path: ADDON_PRIVATEFILES_PAGE_NAME,
    // The import runs when the route is first opened.
    loadChildren: async () => (await import('./privatefiles-lazy.module')).AddonPrivateFilesLazyModule,
  },
];

/**
 * Schema and sync belong here and not in the lazy module, as waiting uploads must be sent even if
 * nobody opens the page.
 */
@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild(FILES_ROUTES),
    CoreMainMenuRoutingModule.forChild({ children: FILES_ROUTES }),
  ],
  providers: [
    { provide: CORE_SITE_SCHEMAS, useValue: [ADDON_PRIVATEFILES_SCHEMA], multi: true },
    provideAppInitializer(() => {
      // Registered while the app starts, before it shows a page.
      CoreUserDelegate.registerHandler(AddonPrivateFilesUserHandler);
      CoreCronDelegate.register(AddonPrivateFilesSyncCronHandler);
    }),
  ],
})
export class AddonPrivateFilesModule {}
