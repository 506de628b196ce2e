/*
 * Leaves the work on links to the base class for lists of activities. What is set here is a name
 * distinct from the index handler's, and the feature and module.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of folders in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModFolderListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModFolderListLinkHandler';

  constructor() {
    super('AddonModFolder', 'folder');
  }
}

export const AddonModFolderListLinkHandler = makeSingletonProxy(AddonModFolderListLinkHandlerService);
