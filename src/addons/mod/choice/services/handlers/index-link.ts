/*
 * Leaves the handling of links to a choice to the inherited class, and gives it only the names of
 * the add-on and the module, plus a name for the handler itself.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to choices. */
@Injectable({ providedIn: 'root' })
export class AddonModChoiceIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModChoiceIndexLinkHandler';

  constructor() {
    super('AddonModChoice', 'choice');
  }
}

export const AddonModChoiceIndexLinkHandler = makeSingletonProxy(AddonModChoiceIndexLinkHandlerService);
