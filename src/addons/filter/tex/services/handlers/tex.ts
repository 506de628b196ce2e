/*
 * Gives the `tex` filter a handler that adds only its names; how it behaves comes entirely from
 * the base class for site-only filters.
 */
import { Injectable } from '@angular/core';
import { AddonFilterSiteOnlyHandler } from '@/addons/filter/classes/site-only-handler';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonFilterTexHandlerService extends AddonFilterSiteOnlyHandler {
  override name = 'AddonFilterTexHandler';
  override filterName = 'tex';
}

export const AddonFilterTexHandler = makeSingletonProxy(AddonFilterTexHandlerService);
