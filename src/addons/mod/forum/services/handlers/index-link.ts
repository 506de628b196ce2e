/*
 * Hands the forum's names and its link parameter f to the shared handler for module index links,
 * which does the matching and opening; only the handler name is set here.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to forums. */
@Injectable({ providedIn: 'root' })
export class AddonModForumIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModForumIndexLinkHandler';

  constructor() {
    super('AddonModForum', 'forum', 'f');
  }
}

export const AddonModForumIndexLinkHandler = makeSingletonProxy(AddonModForumIndexLinkHandlerService);
