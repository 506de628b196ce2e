import { inject, InjectionToken, type Provider } from '@angular/core';
import { type Route, type Routes, ROUTES } from '@angular/router';

/** Pages that a feature adds to one place of the route tree. */
export interface CoreRoutesRegistration {
  /** Pages that open inside the page of that place. */
  children?: Routes;
  /** Pages that open beside that place, and not inside it. */
  siblings?: Routes;
}

/**
 * A place in the route tree to which features add their pages, so that the place need not know them.
 *
 *     providers: [ROOT_ROUTES.add([{ path: 'login', loadChildren: () => import(...) }])]  // in the feature's module
 *     providers: [buildRoutes(() => ROOT_ROUTES.resolve().children)]                      // where the place is built
 */
export class CoreRoutesRegistry {
  /** Holds what each feature has added. */
  readonly token: InjectionToken<CoreRoutesRegistration[]>;

  constructor(name: string) {
    this.token = new InjectionToken(name);
  }

  /** Adds routes. A plain list of routes is added as children. */
  add(routes: Routes | CoreRoutesRegistration): Provider {
    return { provide: this.token, multi: true, useValue: Array.isArray(routes) ? { children: routes } : routes };
  }

  /**
   * All routes that features have added, in the order of their modules. Can only be called while Angular is injecting
   * something.
   */
  resolve(): Required<CoreRoutesRegistration> {
    const registrations = inject(this.token, { optional: true }) ?? [];
    return {
      children: registrations.flatMap(({ children }) => children ?? []),
      siblings: registrations.flatMap(({ siblings }) => siblings ?? []),
    };
  }
}

/** The top level of the app: "/login", "/main" … */
export const ROOT_ROUTES = new CoreRoutesRegistry('ROOT_ROUTES');

/**
 * Gives a module routes that are built when the module is loaded. The module must also import `RouterModule`, without
 * routes.
 */
export function buildRoutes(build: () => Routes): Provider {
  return { provide: ROUTES, multi: true, useFactory: build };
}

/**
 * The same routes, which only match while the condition is true. For example, phones and tablets can have different
 * ones.
 */
export function conditionalRoutes(routes: Routes, condition: () => boolean): Routes {
  return routes.map((route): Route => ({ ...route, canMatch: [condition, ...(route.canMatch ?? [])] }));
}
