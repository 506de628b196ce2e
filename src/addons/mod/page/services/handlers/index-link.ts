/*
 * Opens links to a single page activity. The base class does the work and is told here which
 * feature and module type it serves.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to pages. */
@Injectable({ providedIn: 'root' })
export class AddonModPageIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModPageLinkHandler';

  constructor() {
    super('AddonModPage', 'page', 'p');
  }

  /**
   * Asks about the given site, which need not be the current one.
   */
  override isEnabled(siteId: string): Promise<boolean> {
    return canDownloadFiles(siteId);
  }
}

export const AddonModPageIndexLinkHandler = makeSingletonProxy(AddonModPageIndexLinkHandlerService);
