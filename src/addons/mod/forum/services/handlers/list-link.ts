/*
 * Hands the forum's names to the shared handler for module list links, which does the matching and
 * opening; nothing but the handler name is added to it here.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of forums in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModForumListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModForumListLinkHandler';

  constructor() {
    super('AddonModForum', 'forum');
  }
}

export const AddonModForumListLinkHandler = makeSingletonProxy(AddonModForumListLinkHandlerService);
