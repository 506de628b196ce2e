/*
 * Sets up the shared module list handler for the wiki module; it adds nothing but its name and the
 * two constructor arguments, so the behaviour is that of the base class.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of wikis in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModWikiListLinkHandler';

  constructor() {
    super('AddonModWiki', 'wiki');
  }
}

export const AddonModWikiListLinkHandler = makeSingletonProxy(AddonModWikiListLinkHandlerService);
