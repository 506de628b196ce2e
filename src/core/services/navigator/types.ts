import type { Type } from '@angular/core';
import type { ActivatedRoute } from '@angular/router';

/** Parameters of a page. They can have any type, and the page gets the same values. */
export type CoreNavigationParams = Record<string, unknown>;

export interface CoreNavigationOptions {
  params?: CoreNavigationParams;
  /** Whether the page becomes the first one of the history, so that the user can't go back. */
  reset?: boolean;
  /** Whether the page replaces the current one in the history. */
  replace?: boolean;
  /** Whether the change of pages is animated; true by default. */
  animated?: boolean;
  animationDirection?: 'forward' | 'back';
  /**
   * Whether the page completes the current one, such as its first tab, and nobody has asked for it. Then everything stays
   * open that the user has opened meanwhile.
   */
  keepsDialogs?: boolean;
}

export interface CoreSiteNavigationOptions extends CoreNavigationOptions {
  /** Id of the account with which the page opens; the current one by default. */
  siteId?: string;
  /** Whether the page opens in the current tab of the main menu, above the current page. True by default. */
  preferCurrentTab?: boolean;
  /** Another page that opens after this one. */
  nextNavigation?: {
    path: string;
    options?: CoreNavigationOptions;
    /** Whether the path is one of the site. Otherwise, it is relative to the first page. */
    isSitePath?: boolean;
  };
}

/** The place from which a parameter is read; the current page by default. */
export interface CoreRouteParamOptions {
  params?: CoreNavigationParams;
  route?: ActivatedRoute;
}

/** The conditions that a route must meet. */
export interface CoreRouteFilter {
  /** The class of the page that it shows. */
  pageComponent?: Type<unknown>;
  routeData?: Record<string, unknown>;
}
