/*
 * Reacts to a tap on a push notification about badges. From the payload, handles decides whether
 * the notification belongs here, and handleClick then opens either the one badge that the hash
 * names or the whole list.
 */
import { Injectable } from '@angular/core';
import type { CorePushNotificationsClickHandler } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import type { CorePushNotificationPayload } from '@/core/features/pushnotifications/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_BADGES_FEATURE_NAME, ADDON_BADGES_PAGE_NAME } from '../../constants';
import { areBadgesEnabled } from '../is-enabled';

/** Opens the badge that somebody was given. */
@Injectable({ providedIn: 'root' })
export class AddonBadgesPushClickHandlerService implements CorePushNotificationsClickHandler {
  name = 'AddonBadgesPushClickHandler';
  priority = 200;
  featureName = ADDON_BADGES_FEATURE_NAME;

  async handles({ notif, kestrocomponent, name, customdata, site }: CorePushNotificationPayload): Promise<boolean> {
    // A notice to a recipient counts even without a hash, as handleClick can fall back to the
    // list. One to a creator needs the hash.
    const isMeant = name === 'badgerecipientnotice' || (name === 'badgecreatornotice' && !!customdata?.hash);
    // The site is asked last, so other notifications cost no lookup.
    return CoreUtils.isTrueOrOne(notif) && kestrocomponent === 'kestro' && isMeant && areBadgesEnabled(site);
  }

  async handleClick({ customdata, usertoid, site }: CorePushNotificationPayload): Promise<void> {
    let path = `/${ADDON_BADGES_PAGE_NAME}`;
    if (customdata?.hash) {
      path += `/${customdata.hash}`;
    } else {
      const { AddonBadges } = await import('../badges');
      // Has the list fetched anew, so that a badge just given can appear. A failure here doesn't
      // stop the navigation.
      await CoreUtils.ignoreErrors(AddonBadges.invalidateUserBadges(0, Number(usertoid), site));
    }
    await CoreNavigator.navigateToSitePath(path, { siteId: site });
  }
}

export const AddonBadgesPushClickHandler = makeSingletonProxy(AddonBadgesPushClickHandlerService);
