/*
 * Gives the filter emoticon a named handler that stays out of the way, since the shouldBeApplied
 * it inherits answers false.
 */
import { Injectable } from '@angular/core';
import { AddonFilterSiteOnlyHandler } from '@/addons/filter/classes/site-only-handler';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonFilterEmoticonHandlerService extends AddonFilterSiteOnlyHandler {
  override name = 'AddonFilterEmoticonHandler';
  override filterName = 'emoticon';
}

export const AddonFilterEmoticonHandler = makeSingletonProxy(AddonFilterEmoticonHandlerService);
