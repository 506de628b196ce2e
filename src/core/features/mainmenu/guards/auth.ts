import { Injectable } from '@angular/core';
import type { CanActivate, CanLoad, UrlTree } from '@angular/router';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import { CoreApp } from '@/core/services/app';
import { CoreSites } from '@/core/services/sites';
import { Router } from '@/core/singletons';

/** Only lets people open the main menu who are logged in. */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuAuthGuard implements CanLoad, CanActivate {
  canLoad(): Promise<true | UrlTree> {
    return this.guard();
  }

  canActivate(): Promise<true | UrlTree> {
    return this.guard();
  }

  private async guard(): Promise<true | UrlTree> {
    const site = CoreSites.getCurrentSite();
    if (!site) return Router.parseUrl('/login');
    if (!site.isLoggedOut()) return true;

    const siteId = site.getId();
    const stored = CoreApp.consumeMemoryRedirect();
    const redirect = stored?.siteId === siteId ? stored : undefined;
    // The listener for ended sessions opens the same page, and may be faster. This gives it the page to which the user
    // wants to go.
    CoreLoginHelper.isSiteLoggedOut(redirect);
    const tree = Router.parseUrl('/login/reconnect');
    tree.queryParams = { siteId, ...redirect };
    return tree;
  }
}
