/*
 * Makes the filter algebra known by name only; the inherited shouldBeApplied answers false, so no
 * filtering code is needed here.
 */
import { Injectable } from '@angular/core';
import { AddonFilterSiteOnlyHandler } from '@/addons/filter/classes/site-only-handler';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonFilterAlgebraHandlerService extends AddonFilterSiteOnlyHandler {
  override name = 'AddonFilterAlgebraHandler';
  override filterName = 'algebra';
}

export const AddonFilterAlgebraHandler = makeSingletonProxy(AddonFilterAlgebraHandlerService);
