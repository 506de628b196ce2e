/*
 * Connects the feature to the app at startup: it adds the routes, registers the upload and
 * settings handlers, and starts the search for received files on iOS. Pages and helper are
 * imported dynamically, so they load when first needed.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';
import { ROOT_ROUTES } from '@/core/classes/routes';
import { CoreFileUploaderDelegate } from '@/core/features/fileuploader/services/fileuploader-delegate';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreSettingsDelegate } from '@/core/features/settings/services/settings-delegate';
import { CoreSitePreferencesRoutingModule } from '@/core/features/settings/settings-site-routing.module';
import { CorePlatform } from '@/core/services/platform';
import { CORE_SHAREDFILES_PAGE_NAME } from './constants';
import { CoreSharedFilesSettingsHandler } from './services/handlers/settings';
import { CoreSharedFilesUploadHandler } from './services/handlers/upload';

/**
 * Registered in three places below. The root needs them as well, because the page for choosing an
 * account can open while nobody is logged in.
 */
const SHARED_FILES_ROUTES: Routes = [
  {
    path: CORE_SHAREDFILES_PAGE_NAME,
    loadChildren: async () => (await import('./sharedfiles-lazy.module')).CoreSharedFilesLazyModule,
  },
];

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild(SHARED_FILES_ROUTES),
    CoreSitePreferencesRoutingModule.forChild(SHARED_FILES_ROUTES),
  ],
  providers: [
    ROOT_ROUTES.add(SHARED_FILES_ROUTES),
    provideAppInitializer(() => {
      CoreFileUploaderDelegate.registerHandler(CoreSharedFilesUploadHandler);
      CoreSettingsDelegate.registerHandler(CoreSharedFilesSettingsHandler);
      // Not awaited, so loading the helper doesn't delay the start. Each search waits for
      // ApplicationInit.donePromise itself.
      if (CorePlatform.isIOS()) void watchForFiles();
    }),
  ],
})
export class CoreSharedFilesModule {}

async function watchForFiles(): Promise<void> {
  (await import('./services/sharedfiles-helper')).CoreSharedFilesHelper.initialize();
}
