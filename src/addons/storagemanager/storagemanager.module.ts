/*
 * Makes the storage pages reachable and registers their entry in the preferences when the app
 * starts. The pages themselves are loaded on the first visit.
 */
import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';
import {
  CoreMainMenuRoutingModule,
  CoreMainMenuTabRoutingModule,
} from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreSettingsDelegate } from '@/core/features/settings/services/settings-delegate';
import { CoreSitePreferencesRoutingModule } from '@/core/features/settings/settings-site-routing.module';
import { AddonStorageManagerSettingsHandler } from './services/handlers/settings';

/**
 * The empty path adds no segment, so the lazy module's own `storage` paths apply directly under
 * each of the three places that import these routes.
 */
const STORAGE_ROUTES: Routes = [
  {
    path: '',
    loadChildren: async () => (await import('./storagemanager-lazy.module')).AddonStorageManagerLazyModule,
  },
];

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild(STORAGE_ROUTES),
    CoreMainMenuRoutingModule.forChild({ children: STORAGE_ROUTES }),
    CoreSitePreferencesRoutingModule.forChild(STORAGE_ROUTES),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreSettingsDelegate.registerHandler(AddonStorageManagerSettingsHandler);
    }),
  ],
})
export class AddonStorageManagerModule {}
