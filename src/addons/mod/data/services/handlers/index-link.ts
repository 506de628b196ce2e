import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to databases. */
@Injectable({ providedIn: 'root' })
export class AddonModDataIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModDataLinkHandler';

  constructor() {
    super('AddonModData', 'data', 'd');
  }
}

export const AddonModDataIndexLinkHandler = makeSingletonProxy(AddonModDataIndexLinkHandlerService);
