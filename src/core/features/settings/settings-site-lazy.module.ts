/*
 * Shows the preferences of the current site, with the pages that features have registered: as
 * siblings of the list on a mobile screen, as its children on a tablet.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { buildRoutes, conditionalRoutes } from '@/core/classes/routes';
import { CoreScreen } from '@/core/services/screen';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSitePreferencesPage } from './pages/site/site';
import { resolveSitePreferencesRoutes } from './settings-site-routing.module';

/**
 * Handed to `buildRoutes` as a function and not called here, because resolving the registered
 * pages only works while Angular is injecting.
 */
function getRoutes(): Routes {
  const pages = resolveSitePreferencesRoutes();
  return [
    ...conditionalRoutes(
      [{ path: '', pathMatch: 'full', component: CoreSitePreferencesPage }, ...pages],
      () => CoreScreen.isMobile,
    ),
    ...conditionalRoutes(
      [{ path: '', component: CoreSitePreferencesPage, children: pages }],
      () => CoreScreen.isTablet,
    ),
  ];
}

/** The preferences of the current site. */
@NgModule({
  imports: [CoreSharedModule, RouterModule],
  declarations: [CoreSitePreferencesPage],
  providers: [buildRoutes(getRoutes)],
})
export class CoreettingsSiteLazyModule {}
