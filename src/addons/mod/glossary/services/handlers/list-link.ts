/*
 * Leaves the matching and opening of links to the base class, and supplies just the handler's own
 * name and the two strings that bind the base to glossaries.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of glossaries in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModGlossaryListLinkHandler';

  constructor() {
    super('AddonModGlossary', 'glossary');
  }
}

export const AddonModGlossaryListLinkHandler = makeSingletonProxy(AddonModGlossaryListLinkHandlerService);
