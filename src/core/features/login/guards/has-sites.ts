import { Injectable } from '@angular/core';
import type { CanActivate, UrlTree } from '@angular/router';
import { CoreSites } from '@/core/services/sites';
import { Router } from '@/core/singletons';
import { CoreLoginHelper } from '../services/login-helper';

/** Opens the page for adding an account in place of an empty list of accounts. */
@Injectable({ providedIn: 'root' })
export class CoreLoginHasSitesGuard implements CanActivate {
  canActivate(): Promise<true | UrlTree> {
    return this.guard();
  }

  private async guard(): Promise<true | UrlTree> {
    if (await CoreSites.hasSites().catch(() => false)) return true;

    const { route, params } = await CoreLoginHelper.getAddSiteRouteInfo();
    return Router.createUrlTree([route], { queryParams: params });
  }
}
