import { type ModuleWithProviders, NgModule } from '@angular/core';
import type { Route, Routes } from '@angular/router';
import { type CoreRoutesRegistration, CoreRoutesRegistry } from '@/core/classes/routes';

const MAIN_MENU_ROUTES = new CoreRoutesRegistry('MAIN_MENU_ROUTES');
const MAIN_MENU_TAB_ROUTES = new CoreRoutesRegistry('MAIN_MENU_TAB_ROUTES');
export const MAIN_MENU_HOME_ROUTES = new CoreRoutesRegistry('MAIN_MENU_HOME_ROUTES');

/** Takes the tabs of the main menu: each is a page below "/main". */
@NgModule({})
export class CoreMainMenuRoutingModule {
  static forChild(routes: Routes | CoreRoutesRegistration): ModuleWithProviders<CoreMainMenuRoutingModule> {
    return { ngModule: CoreMainMenuRoutingModule, providers: [MAIN_MENU_ROUTES.add(routes)] };
  }
}

/** Takes the pages that open inside any tab of the main menu, on top of what the user sees. */
@NgModule({})
export class CoreMainMenuTabRoutingModule {
  static forChild(routes: Routes): ModuleWithProviders<CoreMainMenuTabRoutingModule> {
    return { ngModule: CoreMainMenuTabRoutingModule, providers: [MAIN_MENU_TAB_ROUTES.add(routes)] };
  }
}

/** Takes the tabs of the home page. */
@NgModule({})
export class CoreMainMenuHomeRoutingModule {
  static forChild(routes: Routes | CoreRoutesRegistration): ModuleWithProviders<CoreMainMenuHomeRoutingModule> {
    return { ngModule: CoreMainMenuHomeRoutingModule, providers: [MAIN_MENU_HOME_ROUTES.add(routes)] };
  }
}

// The following work only while something is being injected, as in `buildRoutes`.

export function resolveMainMenuRoutes(): Required<CoreRoutesRegistration> {
  return MAIN_MENU_ROUTES.resolve();
}

export function resolveHomeRoutes(): Required<CoreRoutesRegistration> {
  return MAIN_MENU_HOME_ROUTES.resolve();
}

/**
 * The routes of one tab: its own page, and all pages that open in any tab.
 *
 * @param mainRoute The tab's page, with `mainMenuTabRoot` (the name of the tab) among its data.
 */
export function buildTabMainRoutes(mainRoute: Route): Routes {
  return [{ path: '', ...mainRoute }, ...MAIN_MENU_TAB_ROUTES.resolve().children];
}
