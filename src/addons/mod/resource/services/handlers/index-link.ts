/*
 * Fits the shared handler for links to a module's index page to file resources: the names go to
 * the base class, which does the rest.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to file resources. */
@Injectable({ providedIn: 'root' })
export class AddonModResourceIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModResourceLinkHandler';

  constructor() {
    super('AddonModResource', 'resource', 'r');
  }

  /**
   * The site id is passed on, so the answer holds for the given site.
   */
  override isEnabled(siteId: string): Promise<boolean> {
    return canDownloadFiles(siteId);
  }
}

export const AddonModResourceIndexLinkHandler = makeSingletonProxy(AddonModResourceIndexLinkHandlerService);
