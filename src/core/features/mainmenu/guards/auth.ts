import { Injectable } from '@angular/core';
import type { CanActivate, CanLoad, UrlTree } from '@angular/router';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import { CoreApp } from '@/core/services/app';
import { CoreSites } from '@/core/services/sites';
import { Router } from '@/core/singletons';

/** Lets only those into the main menu who are logged in to a site. */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuAuthGuard implements CanLoad, CanActivate {
  canLoad(): Promise<true | UrlTree> {
    return this.guard();
  }

  canActivate(): Promise<true | UrlTree> {
    return this.guard();
  }

  private async guard(): Promise<true | UrlTree> {
    if (!CoreSites.isLoggedIn()) return Router.parseUrl('/login');
    if (!CoreLoginHelper.isSiteLoggedOut()) return true;

    const siteId = CoreSites.getCurrentSiteId(), redirect = CoreApp.consumeMemoryRedirect();
    const tree = Router.parseUrl('/login/reconnect');
    tree.queryParams = { siteId, ...redirect?.siteId === siteId && redirect };
    return tree;
  }
}
