/*
 * Takes links to the site's page of notification preferences and opens the app's page for them,
 * which lies below preferences/. A link that names another user is refused, since the app's page
 * is opened without any user id.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_NOTIFICATIONS_FEATURE_NAME, ADDON_NOTIFICATIONS_PAGE_NAME } from '../../constants';

/** Opens links to the user's own preferences of notifications. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsPreferencesLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonNotificationsPreferencesLinkHandler';
  override pattern = /\/message\/notificationpreferences\.php/;
  override featureName = ADDON_NOTIFICATIONS_FEATURE_NAME;
  override checkAllUsers = true;

  override async isEnabled(siteId: string, url: string, { userid }: CoreContentLinksParams): Promise<boolean> {
    // Without a userid the link means the user's own preferences, and the site isn't even fetched.
    // Otherwise the text becomes a number first: for user 3, '3' is accepted and '5' is not.
    return !userid || Number(userid) === (await CoreSites.getSite(siteId)).getUserId();
  }

  override getActions(): CoreLinkHandlerAction[] {
    return [
      {
        action: (siteId) =>
          CoreNavigator.navigateToSitePath(`preferences/${ADDON_NOTIFICATIONS_PAGE_NAME}`, { siteId }),
      },
    ];
  }
}

export const AddonNotificationsPreferencesLinkHandler = makeSingletonProxy(
  AddonNotificationsPreferencesLinkHandlerService,
);
