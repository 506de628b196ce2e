/*
 * Gives the `urltolink` filter a handler that sets two names and leaves everything else to the
 * base class it shares with `tex` and `tidy`.
 */
import { Injectable } from '@angular/core';
import { AddonFilterSiteOnlyHandler } from '@/addons/filter/classes/site-only-handler';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonFilterUrlToLinkHandlerService extends AddonFilterSiteOnlyHandler {
  override name = 'AddonFilterUrlToLinkHandler';
  override filterName = 'urltolink';
}

export const AddonFilterUrlToLinkHandler = makeSingletonProxy(AddonFilterUrlToLinkHandlerService);
