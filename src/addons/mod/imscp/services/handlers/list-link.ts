/*
 * Handles links to the overview of a course's content packages, with the same condition on the
 * site as for links to a single package.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of content packages in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModImscpListLinkHandlerService extends CoreContentLinksModuleListHandler {
  /**
   * Differs from the name of the handler for single packages, so the two can be told apart.
   */
  override name = 'AddonModImscpListLinkHandler';

  constructor() {
    super('AddonModImscp', 'imscp');
  }

  override isEnabled(siteId: string): Promise<boolean> {
    return canDownloadFiles(siteId);
  }
}

export const AddonModImscpListLinkHandler = makeSingletonProxy(AddonModImscpListLinkHandlerService);
