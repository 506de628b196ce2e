/*
 * Routes the app's settings in two layouts and declares their pages. The same list of sections
 * serves both: under the mobile condition each section stands next to the index as a page of its
 * own, under the tablet condition the sections are children of the index page. The device
 * information, developer and licence pages lie outside both conditions, so they don't depend on
 * the layout.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { conditionalRoutes } from '@/core/classes/routes';
import { CoreLoginAccountGroupComponent } from '@/core/features/login/components/account-group/account-group';
import { CORE_SHAREDFILES_PAGE_NAME } from '@/core/features/sharedfiles/constants';
import { CoreScreen } from '@/core/services/screen';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSettingsAboutPage } from './pages/about/about';
import { CoreSettingsDevPage } from './pages/dev/dev';
import { CoreSettingsDeviceInfoPage } from './pages/device-info/device-info';
import { CoreSettingsGeneralPage } from './pages/general/general';
import { CoreSettingsIndexPage } from './pages/index/index';
import { CoreSettingsLicensesPage } from './pages/licenses/licenses';
import { CoreSettingsSpaceUsagePage } from './pages/space-usage/space-usage';
import { CoreSettingsSynchronizationPage } from './pages/synchronization/synchronization';

/**
 * Spread into both layouts below, so a section added here appears in each. The paths are relative
 * to wherever this module is mounted.
 */
const sections: Routes = [
  { path: 'general', component: CoreSettingsGeneralPage },
  { path: 'spaceusage', component: CoreSettingsSpaceUsagePage },
  { path: 'sync', component: CoreSettingsSynchronizationPage },
  {
    path: CORE_SHAREDFILES_PAGE_NAME,
    // Imported on demand, so the code of the shared files is only fetched when someone opens that
    // section.
    loadChildren: async () =>
      (await import('@/core/features/sharedfiles/sharedfiles-lazy.module')).CoreSharedFilesLazyModule,
  },
  { path: 'about', component: CoreSettingsAboutPage },
];

/**
 * The router takes the first route that fits the whole address. 'about' alone can't use up
 * 'about/licenses', so the search goes on to the full paths at the end.
 */
const routes: Routes = [
  ...conditionalRoutes(
    [{ path: '', pathMatch: 'full', component: CoreSettingsIndexPage }, ...sections],
    () => CoreScreen.isMobile,
  ),
  ...conditionalRoutes(
    [
      {
        path: '',
        component: CoreSettingsIndexPage,
        children: [{ path: '', pathMatch: 'full', redirectTo: 'general' }, ...sections],
      },
    ],
    () => CoreScreen.isTablet,
  ),
  { path: 'about/deviceinfo', component: CoreSettingsDeviceInfoPage },
  { path: 'about/deviceinfo/dev', component: CoreSettingsDevPage },
  { path: 'about/licenses', component: CoreSettingsLicensesPage },
];

/** The app's settings. */
@NgModule({
  imports: [CoreSharedModule, CoreLoginAccountGroupComponent, RouterModule.forChild(routes)],
  declarations: [
    CoreSettingsAboutPage,
    CoreSettingsDevPage,
    CoreSettingsDeviceInfoPage,
    CoreSettingsGeneralPage,
    CoreSettingsIndexPage,
    CoreSettingsLicensesPage,
    CoreSettingsSpaceUsagePage,
    CoreSettingsSynchronizationPage,
  ],
})
export class CoreSettingsLazyModule {}
