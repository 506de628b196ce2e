import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of databases in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModDataListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModDataListLinkHandler';

  constructor() {
    super('AddonModData', 'data');
  }
}

export const AddonModDataListLinkHandler = makeSingletonProxy(AddonModDataListLinkHandlerService);
