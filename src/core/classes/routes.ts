import { inject, InjectionToken, type Provider } from '@angular/core';
import { type Route, type Routes, ROUTES } from '@angular/router';

/** Pages that a feature adds to one place of the route tree. */
export interface CoreRoutesRegistration {
  /** Pages that open inside the page of that place. */
  children?: Routes;
  /** Pages that open beside it. */
  siblings?: Routes;
}

/**
 * A place in the route tree that features add their pages to, without the place knowing them.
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

  /** A plain list counts as children. */
  add(routes: Routes | CoreRoutesRegistration): Provider {
    return { provide: this.token, multi: true, useValue: Array.isArray(routes) ? { children: routes } : routes };
  }

  /** What all features have added, in the order of their modules. Only while something is being injected. */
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

/** Gives a module routes that are put together when it is loaded. The module also imports the bare `RouterModule`. */
export function buildRoutes(build: () => Routes): Provider {
  return { provide: ROUTES, multi: true, useFactory: build };
}

/** The same routes, which exist only while the condition holds: for example one set for phones and one for tablets. */
export function conditionalRoutes(routes: Routes, condition: () => boolean): Routes {
  return routes.map((route): Route => ({ ...route, canMatch: [condition, ...(route.canMatch ?? [])] }));
}
