import { Injectable } from '@angular/core';
import type { CanActivate, CanLoad, UrlTree } from '@angular/router';
import { CoreConstants } from '@/core/constants';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { Router } from '@/core/singletons';

/**
 * If the app was going to open another page before it was loaded again, goes on to that page in place of the login
 * pages.
 */
@Injectable({ providedIn: 'root' })
export class CoreRedirectGuard implements CanLoad, CanActivate {
  canLoad(): Promise<true | UrlTree> {
    return this.guard();
  }

  canActivate(): Promise<true | UrlTree> {
    return this.guard();
  }

  private async guard(): Promise<true | UrlTree> {
    const redirect = CoreApp.consumeMemoryRedirect();
    if (!redirect) {
      // who goes back in the browser after his login is still logged in
      const isBack = Router.currentNavigation()?.trigger === 'popstate' && Router.url.startsWith('/main');
      return !isBack || Router.parseUrl(Router.url);
    }

    const { siteId, redirectPath, redirectOptions, urlToOpen } = redirect;
    if (siteId && siteId !== CoreConstants.NO_SITE_ID) {
      const params = redirectPath === 'main' ? { urlToOpen } : { urlToOpen, redirectPath, redirectOptions };
      try {
        return !(await CoreSites.loadSite(siteId, params)) || toUrlTree('/main', params);
      } catch (error) {
        // the login pages are shown after the error
        void CoreDomUtils.showErrorModal(error);
        return true;
      }
    }
    return !redirectPath || toUrlTree(redirectPath, redirectOptions?.params);
  }
}

/** The address of a page. The parameters are kept as they are, as the router would convert objects to text. */
function toUrlTree(path: string, params: Record<string, unknown> = {}): UrlTree {
  const tree = Router.parseUrl(path);
  tree.queryParams = Object.fromEntries(Object.entries(params).filter(([, value]) => value !== undefined));
  return tree;
}
