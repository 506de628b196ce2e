/*
 * Ties links to a package's own page to this feature; the base class does the work with the names
 * passed to it.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to packages. */
@Injectable({ providedIn: 'root' })
export class AddonModScormIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModScormIndexLinkHandler';

  constructor() {
    // Links to the player carry the id of the instance in a parameter of this name, too.
    super('AddonModScorm', 'scorm', 'a');
  }
}

export const AddonModScormIndexLinkHandler = makeSingletonProxy(AddonModScormIndexLinkHandlerService);
