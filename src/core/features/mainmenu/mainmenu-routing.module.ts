import { type ModuleWithProviders, NgModule } from '@angular/core';
import type { Route, Routes } from '@angular/router';
import { type CoreRoutesRegistration, CoreRoutesRegistry } from '@/core/classes/routes';

const MAIN_MENU_ROUTES = new CoreRoutesRegistry('MAIN_MENU_ROUTES');
const MAIN_MENU_TAB_ROUTES = new CoreRoutesRegistry('MAIN_MENU_TAB_ROUTES');
export const MAIN_MENU_HOME_ROUTES = new CoreRoutesRegistry('MAIN_MENU_HOME_ROUTES');

/** Features add the tabs of the main menu here. Each is a page below "/main". */
@NgModule({})
export class CoreMainMenuRoutingModule {
  static forChild(routes: Routes | CoreRoutesRegistration): ModuleWithProviders<CoreMainMenuRoutingModule> {
    return { ngModule: CoreMainMenuRoutingModule, providers: [MAIN_MENU_ROUTES.add(routes)] };
  }
}

/** Features add pages here that can open in any tab of the main menu. */
@NgModule({})
export class CoreMainMenuTabRoutingModule {
  static forChild(routes: Routes): ModuleWithProviders<CoreMainMenuTabRoutingModule> {
    return { ngModule: CoreMainMenuTabRoutingModule, providers: [MAIN_MENU_TAB_ROUTES.add(routes)] };
  }
}

/** Features add the tabs of the home page here. */
@NgModule({})
export class CoreMainMenuHomeRoutingModule {
  static forChild(routes: Routes | CoreRoutesRegistration): ModuleWithProviders<CoreMainMenuHomeRoutingModule> {
    return { ngModule: CoreMainMenuHomeRoutingModule, providers: [MAIN_MENU_HOME_ROUTES.add(routes)] };
  }
}

// The following functions can only be called while Angular is injecting something, as `buildRoutes` does.

export function resolveMainMenuRoutes(): Required<CoreRoutesRegistration> {
  return MAIN_MENU_ROUTES.resolve();
}

export function resolveHomeRoutes(): Required<CoreRoutesRegistration> {
  return MAIN_MENU_HOME_ROUTES.resolve();
}

/**
 * The routes of a tab: its own page, and all pages that can open in any tab.
 *
 * @param mainRoute The page of the tab. Its data must have `mainMenuTabRoot`, the name of the tab.
 */
export function buildTabMainRoutes(mainRoute: Route): Routes {
  return [{ path: '', ...mainRoute }, ...MAIN_MENU_TAB_ROUTES.resolve().children];
}
