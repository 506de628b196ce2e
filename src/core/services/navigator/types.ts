import type { Type } from '@angular/core';
import type { ActivatedRoute } from '@angular/router';

/** Parameters of a page. Any value can be passed, and arrives as it was given. */
export type CoreNavigationParams = Record<string, unknown>;

export interface CoreNavigationOptions {
  params?: CoreNavigationParams;
  /** Whether the page becomes the root of the history, with nothing to go back to. */
  reset?: boolean;
  /** Whether the page takes the place of the current one in the history. */
  replace?: boolean;
  /** Whether to animate the change of pages. True by default. */
  animated?: boolean;
  animationDirection?: 'forward' | 'back';
}

export interface CoreSiteNavigationOptions extends CoreNavigationOptions {
  /** The stored site whose page to open; the current one by default. */
  siteId?: string;
  /** Whether the page opens on top of what the user sees, in the current tab of the main menu. True by default. */
  preferCurrentTab?: boolean;
  /** Where to go from there. */
  nextNavigation?: {
    path: string;
    options?: CoreNavigationOptions;
    /** Whether the path is one of the site, not relative to the first page. */
    isSitePath?: boolean;
  };
}

/** Where to read a parameter from, when not from the current page. */
export interface CoreRouteParamOptions {
  params?: CoreNavigationParams;
  route?: ActivatedRoute;
}

/** What a route must have. */
export interface CoreRouteFilter {
  /** The class of the page that it shows. */
  pageComponent?: Type<unknown>;
  routeData?: Record<string, unknown>;
}
