/*
 * Sets up the shared handler for module index links with the names of external tools, and exports
 * it as a singleton proxy, which the feature's module registers at startup.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to external tools. */
@Injectable({ providedIn: 'root' })
export class AddonModLtiIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModLtiIndexLinkHandlerService';

  constructor() {
    super('AddonModLti', 'lti', 'l');
  }
}

export const AddonModLtiIndexLinkHandler = makeSingletonProxy(AddonModLtiIndexLinkHandlerService);
