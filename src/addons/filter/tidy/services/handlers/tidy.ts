/*
 * Gives the `tidy` filter a handler with nothing but names of its own; all behaviour is inherited
 * from the site-only base class.
 */
import { Injectable } from '@angular/core';
import { AddonFilterSiteOnlyHandler } from '@/addons/filter/classes/site-only-handler';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonFilterTidyHandlerService extends AddonFilterSiteOnlyHandler {
  override name = 'AddonFilterTidyHandler';
  override filterName = 'tidy';
}

export const AddonFilterTidyHandler = makeSingletonProxy(AddonFilterTidyHandlerService);
