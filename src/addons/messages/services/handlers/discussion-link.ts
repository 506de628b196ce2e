/*
 * Opens links that name a person as the discussion with that person. The pattern finds message
 * links with a user's number, `isEnabled` decides whether they suit the account, and `getActions`
 * builds the path from the same parameters.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { isMessagingEnabled } from '../availability';

/** Opens links to the messages with somebody. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesDiscussionLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonMessagesDiscussionLinkHandler';
  override pattern = /\/message\/index\.php.*[?&](id|user1|user2)=\d+/;
  // `user1` may be one account of a site and not another
  override checkAllUsers = true;

  override async isEnabled(
    siteId: string,
    url: string,
    { id, user1, user2 }: CoreContentLinksParams,
  ): Promise<boolean> {
    // A link with `user1` alone fits the pattern but doesn't say whom the discussion is with.
    if (!(await isMessagingEnabled(siteId)) || (id === undefined && user2 === undefined)) return false;
    // `user1` is the reader's own side: `user1=3&user2=5` is for the account of user 3 and is
    // refused for any other.
    return user1 === undefined || parseInt(user1, 10) === (await CoreSites.getSite(siteId)).getUserId();
  }

  override getActions(siteIds: string[], url: string, { id, user2 }: CoreContentLinksParams): CoreLinkHandlerAction[] {
    void [siteIds, url];
    return [
      {
        // `id` wins over `user2` when a link has both.
        action: (siteId) =>
          CoreNavigator.navigateToSitePath(`/messages/discussion/user/${parseInt(id || user2, 10)}`, { siteId }),
      },
    ];
  }
}

export const AddonMessagesDiscussionLinkHandler = makeSingletonProxy(AddonMessagesDiscussionLinkHandlerService);
