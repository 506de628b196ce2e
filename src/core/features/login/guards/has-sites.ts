import { Injectable } from '@angular/core';
import type { CanActivate, UrlTree } from '@angular/router';
import { CoreSites } from '@/core/services/sites';
import { Router } from '@/core/singletons';
import { CoreLoginHelper } from '../services/login-helper';

/** Lets nobody choose among no accounts: who has none adds one first. */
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
