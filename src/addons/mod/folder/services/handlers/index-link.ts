/*
 * Leaves the work on links to the base class for activity pages, and supplies just the handler's
 * name and the constructor values that tie it to folders.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to folders. */
@Injectable({ providedIn: 'root' })
export class AddonModFolderIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModFolderLinkHandler';

  constructor() {
    super('AddonModFolder', 'folder', 'f');
  }
}

export const AddonModFolderIndexLinkHandler = makeSingletonProxy(AddonModFolderIndexLinkHandlerService);
