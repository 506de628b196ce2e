/*
 * Lets a link to a course's list of books open in the app, by setting up the general list handler
 * for the book module.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { canDownloadFiles } from '@/core/features/course/classes/resource-features';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of books in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModBookListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModBookListLinkHandler';

  constructor() {
    super('AddonModBook', 'book');
  }

  override isEnabled(siteId: string): Promise<boolean> {
    // Asks about the site it is given, which need not be the current one.
    return canDownloadFiles(siteId);
  }
}

export const AddonModBookListLinkHandler = makeSingletonProxy(AddonModBookListLinkHandlerService);
