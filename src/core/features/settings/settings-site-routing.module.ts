import { type ModuleWithProviders, NgModule } from '@angular/core';
import type { Routes } from '@angular/router';
import { CoreRoutesRegistry } from '@/core/classes/routes';

const SITE_PREFERENCES_ROUTES = new CoreRoutesRegistry('SITE_PREFERENCES_ROUTES');

/** Takes the pages that the entries of the site's preferences open. */
@NgModule({})
export class CoreSitePreferencesRoutingModule {
  static forChild(routes: Routes): ModuleWithProviders<CoreSitePreferencesRoutingModule> {
    return { ngModule: CoreSitePreferencesRoutingModule, providers: [SITE_PREFERENCES_ROUTES.add(routes)] };
  }
}

/** Works only while something is being injected, as in `buildRoutes`. */
export function resolveSitePreferencesRoutes(): Routes {
  return SITE_PREFERENCES_ROUTES.resolve().children;
}
