/*
 * Makes the settings reachable and starts their services with the app. The app's settings are
 * registered both at the root and within the main menu tabs, the site's preferences only within
 * the tabs.
 */
import { inject, NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';
import { ROOT_ROUTES } from '@/core/classes/routes';
import { CoreMainMenuTabRoutingModule } from '@/core/features/mainmenu/mainmenu-routing.module';
import { CoreSettingsDelegateService } from './services/settings-delegate';
import { CoreSettingsHelper } from './services/settings-helper';

const appSettings: Routes = [
  { path: 'settings', loadChildren: async () => (await import('./settings-lazy.module')).CoreSettingsLazyModule },
];

@NgModule({
  imports: [
    CoreMainMenuTabRoutingModule.forChild([
      ...appSettings,
      {
        path: 'preferences',
        loadChildren: async () => (await import('./settings-site-lazy.module')).CoreettingsSiteLazyModule,
      },
    ]),
  ],
  providers: [
    ROOT_ROUTES.add(appSettings),
    provideAppInitializer(() => {
      // created at the start, as it has to notice the first login
      inject(CoreSettingsDelegateService);
      // Angular waits for the returned promise before it finishes starting, so what the helper
      // awaits in there delays the first page.
      return CoreSettingsHelper.initialize();
    }),
  ],
})
export class CoreSettingsModule {}
