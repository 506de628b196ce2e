/*
 * Fits the shared handler for links to a course's list of modules to file resources, giving the
 * base class the names it works with.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of file resources in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModResourceListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModResourceListLinkHandler';

  constructor() {
    super('AddonModResource', 'resource');
  }

  /**
   * Enabled under the same condition as the links to a single resource, for the given site.
   */
  override isEnabled(siteId: string): Promise<boolean> {
    return canDownloadFiles(siteId);
  }
}

export const AddonModResourceListLinkHandler = makeSingletonProxy(AddonModResourceListLinkHandlerService);
