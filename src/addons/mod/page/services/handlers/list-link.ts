/*
 * Opens links to a course's list of pages, with the work done by the base class for such lists.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of pages in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModPageListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModPageListLinkHandler';

  constructor() {
    super('AddonModPage', 'page');
  }

  /**
   * The condition is the same as for links to a single page: the given site has to allow files to
   * be downloaded.
   */
  override isEnabled(siteId: string): Promise<boolean> {
    return canDownloadFiles(siteId);
  }
}

export const AddonModPageListLinkHandler = makeSingletonProxy(AddonModPageListLinkHandlerService);
