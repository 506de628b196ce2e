/*
 * Opens message links that name nobody as the list of all messages, on sites with or without
 * conversations.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MESSAGES_PAGE_NAME } from '../../constants';
import { isMessagingEnabled } from '../availability';

/** Opens links to all messages. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesIndexLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonMessagesIndexLinkHandler';
  /**
   * The lookahead is tried at each character up to the end, so a number anywhere refuses the link:
   * `?view=contacts` passes, `?view=contacts&id=5` fails at the `&`. It must name the same
   * parameters as the pattern for discussions, or a link could fit both or neither.
   */
  override pattern = /\/message\/index\.php((?![?&](id|user1|user2)=\d+).)*$/;

  override isEnabled(siteId: string): Promise<boolean> {
    return isMessagingEnabled(siteId);
  }

  override getActions(): CoreLinkHandlerAction[] {
    return [
      {
        action: (siteId) =>
          CoreNavigator.navigateToSitePath(ADDON_MESSAGES_PAGE_NAME, { siteId, preferCurrentTab: false }),
      },
    ];
  }
}

export const AddonMessagesIndexLinkHandler = makeSingletonProxy(AddonMessagesIndexLinkHandlerService);
