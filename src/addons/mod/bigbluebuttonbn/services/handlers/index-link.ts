/*
 * Supplies the names with which the shared handler for links to an activity's own page serves
 * bigbluebuttonbn. The matching and opening of links is inherited from the base class.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to video meetings. */
@Injectable({ providedIn: 'root' })
export class AddonModBBBIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModBBBIndexLinkHandlerService';

  constructor() {
    super('AddonModBBB', 'bigbluebuttonbn', 'bn');
  }
}

export const AddonModBBBIndexLinkHandler = makeSingletonProxy(AddonModBBBIndexLinkHandlerService);
