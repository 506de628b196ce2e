import { type ModuleWithProviders, NgModule } from '@angular/core';
import type { Routes } from '@angular/router';
import { CoreRoutesRegistry } from '@/core/classes/routes';

const SITE_PREFERENCES_ROUTES = new CoreRoutesRegistry('SITE_PREFERENCES_ROUTES');

/** Features add the pages here that open from the site's preferences. */
@NgModule({})
export class CoreSitePreferencesRoutingModule {
  static forChild(routes: Routes): ModuleWithProviders<CoreSitePreferencesRoutingModule> {
    return { ngModule: CoreSitePreferencesRoutingModule, providers: [SITE_PREFERENCES_ROUTES.add(routes)] };
  }
}

/** Can only be called while Angular is injecting something, as `buildRoutes` does. */
export function resolveSitePreferencesRoutes(): Routes {
  return SITE_PREFERENCES_ROUTES.resolve().children;
}
