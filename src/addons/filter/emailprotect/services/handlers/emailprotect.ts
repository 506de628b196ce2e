/*
 * Makes the filter emailprotect known by name; its handler inherits a shouldBeApplied that answers
 * false, and therefore has no filter method of its own.
 */
import { Injectable } from '@angular/core';
import { AddonFilterSiteOnlyHandler } from '@/addons/filter/classes/site-only-handler';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonFilterEmailProtectHandlerService extends AddonFilterSiteOnlyHandler {
  override name = 'AddonFilterEmailProtectHandler';
  override filterName = 'emailprotect';
}

export const AddonFilterEmailProtectHandler = makeSingletonProxy(AddonFilterEmailProtectHandlerService);
