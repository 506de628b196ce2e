/*
 * Supplies the names with which the shared handler for links to a course's list of activities
 * serves bigbluebuttonbn. The matching and opening of links is inherited from the base class.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of video meetings in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModBBBListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModBBBListLinkHandler';

  constructor() {
    super('AddonModBBB', 'bigbluebuttonbn');
  }
}

export const AddonModBBBListLinkHandler = makeSingletonProxy(AddonModBBBListLinkHandlerService);
