import { Injectable } from '@angular/core';
import type { ActivatedRouteSnapshot, CanActivate, UrlTree } from '@angular/router';
import { Router } from '@/core/singletons';
import { hasGroupMessaging } from '../services/availability';

/** Leads to the first page of the tab, which depends on the site. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesIndexGuard implements CanActivate {
  canActivate(route: Pick<ActivatedRouteSnapshot, 'queryParams'>): UrlTree {
    const tree = Router.parseUrl(`/main/messages/${hasGroupMessaging() ? 'group-conversations' : 'index'}`);
    tree.queryParams = route.queryParams;
    return tree;
  }
}
