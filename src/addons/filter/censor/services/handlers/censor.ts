/*
 * Gives the filter censor a handler by name, which inherits a shouldBeApplied that answers false
 * whatever the text or site.
 */
import { Injectable } from '@angular/core';
import { AddonFilterSiteOnlyHandler } from '@/addons/filter/classes/site-only-handler';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonFilterCensorHandlerService extends AddonFilterSiteOnlyHandler {
  override name = 'AddonFilterCensorHandler';
  override filterName = 'censor';
}

export const AddonFilterCensorHandler = makeSingletonProxy(AddonFilterCensorHandlerService);
