/*
 * Makes the filter data known under its name, with a handler whose inherited shouldBeApplied
 * answers false.
 */
import { Injectable } from '@angular/core';
import { AddonFilterSiteOnlyHandler } from '@/addons/filter/classes/site-only-handler';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonFilterDataHandlerService extends AddonFilterSiteOnlyHandler {
  override name = 'AddonFilterDataHandler';
  override filterName = 'data';
}

export const AddonFilterDataHandler = makeSingletonProxy(AddonFilterDataHandlerService);
