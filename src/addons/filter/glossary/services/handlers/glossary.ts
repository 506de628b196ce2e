/*
 * Gives the filter glossary a named handler without any work to do, as the inherited
 * shouldBeApplied answers false.
 */
import { Injectable } from '@angular/core';
import { AddonFilterSiteOnlyHandler } from '@/addons/filter/classes/site-only-handler';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonFilterGlossaryHandlerService extends AddonFilterSiteOnlyHandler {
  override name = 'AddonFilterGlossaryHandler';
  override filterName = 'glossary';
}

export const AddonFilterGlossaryHandler = makeSingletonProxy(AddonFilterGlossaryHandlerService);
