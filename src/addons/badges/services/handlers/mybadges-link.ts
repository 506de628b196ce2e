/*
 * Turns a link to the site's own badges page into a jump to the badges page of the app. The
 * pattern picks the links, isEnabled asks whether the site gives badges, and the action navigates
 * on the site it is handed, which need not be the current one.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_BADGES_FEATURE_NAME, ADDON_BADGES_PAGE_NAME } from '../../constants';
import { areBadgesEnabled } from '../is-enabled';

/** Opens links to the user's own badges. */
@Injectable({ providedIn: 'root' })
export class AddonBadgesMyBadgesLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonBadgesMyBadgesLinkHandler';
  override featureName = ADDON_BADGES_FEATURE_NAME;
  /**
   * Not anchored, so a site in a subfolder and a link with parameters match too.
   */
  override pattern = /\/badges\/mybadges\.php/;

  override getActions(): CoreLinkHandlerAction[] {
    return [{ action: (siteId) => CoreNavigator.navigateToSitePath(`/${ADDON_BADGES_PAGE_NAME}`, { siteId }) }];
  }

  override isEnabled(siteId: string): Promise<boolean> {
    return areBadgesEnabled(siteId);
  }
}

export const AddonBadgesMyBadgesLinkHandler = makeSingletonProxy(AddonBadgesMyBadgesLinkHandlerService);
