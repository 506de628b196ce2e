/*
 * Hands the shared base class the strings that set this handler apart for chats, and exports a
 * proxy through which other code reaches the one root instance.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksModuleIndexHandler } from '@/core/features/contentlinks/classes/module-index-handler';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to chats. */
@Injectable({ providedIn: 'root' })
export class AddonModChatIndexLinkHandlerService extends CoreContentLinksModuleIndexHandler {
  override name = 'AddonModChatIndexLinkHandlerService';

  constructor() {
    super('AddonModChat', 'chat', 'c');
  }
}

export const AddonModChatIndexLinkHandler = makeSingletonProxy(AddonModChatIndexLinkHandlerService);
