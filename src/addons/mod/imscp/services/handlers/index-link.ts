/*
 * Handles links that lead to a single content package, leaving the work on the link to the base
 * class and adding a condition on the site.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to content packages. */
@Injectable({ providedIn: 'root' })
export class AddonModImscpIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModImscpLinkHandler';

  constructor() {
    super('AddonModImscp', 'imscp', 'i');
  }

  /**
   * Asks about the site passed in, which need not be the current one.
   */
  override isEnabled(siteId: string): Promise<boolean> {
    return canDownloadFiles(siteId);
  }
}

export const AddonModImscpIndexLinkHandler = makeSingletonProxy(AddonModImscpIndexLinkHandlerService);
