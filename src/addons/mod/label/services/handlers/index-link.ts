/*
 * Handles links that lead to a label; unlike the handler for content packages, it adds no
 * condition of its own on the site.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to labels. */
@Injectable({ providedIn: 'root' })
export class AddonModLabelIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModLabelLinkHandler';

  constructor() {
    super('AddonModLabel', 'label', 'l');
  }
}

export const AddonModLabelIndexLinkHandler = makeSingletonProxy(AddonModLabelIndexLinkHandlerService);
