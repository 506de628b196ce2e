/*
 * Claims links to the site's own list of notifications and answers them with one action, which
 * opens the app's list for the site that the action is called with.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_NOTIFICATIONS_FEATURE_NAME, ADDON_NOTIFICATIONS_PAGE_NAME } from '../../constants';

/** Opens links to the list of notifications. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonNotificationsLinkHandler';
  /**
   * Not anchored, so any site address may come before the path and a query after it.
   */
  override pattern = /\/message\/output\/popup\/notifications\.php/;
  override featureName = ADDON_NOTIFICATIONS_FEATURE_NAME;

  override getActions(): CoreLinkHandlerAction[] {
    return [
      {
        action: (siteId) =>
          CoreNavigator.navigateToSitePath(ADDON_NOTIFICATIONS_PAGE_NAME, { siteId, preferCurrentTab: false }),
      },
    ];
  }
}

export const AddonNotificationsLinkHandler = makeSingletonProxy(AddonNotificationsLinkHandlerService);
