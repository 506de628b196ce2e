import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of URL activities in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModUrlListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModUrlListLinkHandler';

  constructor() {
    super('AddonModUrl', 'url');
  }
}

export const AddonModUrlListLinkHandler = makeSingletonProxy(AddonModUrlListLinkHandlerService);
