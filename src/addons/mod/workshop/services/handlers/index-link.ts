/*
 * Only supplies names: the base class does the matching and opening. The last one, `w`, is the
 * parameter that carries the id of the workshop instead of its course module.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to workshops. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModWorkshopLinkHandler';

  constructor() {
    super('AddonModWorkshop', 'workshop', 'w');
  }
}

export const AddonModWorkshopIndexLinkHandler = makeSingletonProxy(AddonModWorkshopIndexLinkHandlerService);
