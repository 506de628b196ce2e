/*
 * Ties the shared handler for lists of activities to chats by two strings given to the base class,
 * and exports a proxy that stands for the root instance.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleListHandler } from '@/core/features/contentlinks/classes/module-list-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the list of chats in a course. */
@Injectable({ providedIn: 'root' })
export class AddonModChatListLinkHandlerService extends CoreContentLinksModuleListHandler {
  override name = 'AddonModChatListLinkHandler';

  constructor() {
    super('AddonModChat', 'chat');
  }
}

export const AddonModChatListLinkHandler = makeSingletonProxy(AddonModChatListLinkHandlerService);
