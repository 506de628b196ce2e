import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of external tools in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModLtiListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModLtiListLinkHandler';

  constructor() {
    super('AddonModLti', 'lti');
  }
}

export const AddonModLtiListLinkHandler = makeSingletonProxy(AddonModLtiListLinkHandlerService);
