import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import type { CoreContentLinksParams } from '@/core/features/contentlinks/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to glossaries. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModGlossaryIndexLinkHandler';

  constructor() {
    super('AddonModGlossary', 'glossary', 'g');
  }

  /** What points at an entry, or at a part of the list, is no link to the glossary itself. */
  override isEnabled(_siteId: string, _url: string, { hook, eid }: Partial<CoreContentLinksParams>): boolean {
    return hook === undefined && eid === undefined;
  }
}

export const AddonModGlossaryIndexLinkHandler = makeSingletonProxy(AddonModGlossaryIndexLinkHandlerService);
