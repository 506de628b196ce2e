/*
 * Gives the filter activitynames a handler that changes nothing: shouldBeApplied is inherited and
 * answers false, so only the two names are set here.
 */
import { Injectable } from '@angular/core';
import { AddonFilterSiteOnlyHandler } from '@/addons/filter/classes/site-only-handler';
import { makeSingletonProxy } from '@/core/singletons';

@Injectable({ providedIn: 'root' })
export class AddonFilterActivityNamesHandlerService extends AddonFilterSiteOnlyHandler {
  override name = 'AddonFilterActivityNamesHandler';
  override filterName = 'activitynames';
}

export const AddonFilterActivityNamesHandler = makeSingletonProxy(AddonFilterActivityNamesHandlerService);
