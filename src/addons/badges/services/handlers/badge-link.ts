/*
 * Turns links to a badge on the site into navigation inside the app. The pattern picks the links,
 * `isEnabled` asks whether the site has badges, and the action opens the badge page.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_BADGES_PAGE_NAME } from '../../constants';
import { areBadgesEnabled } from '../is-enabled';

/** Opens links to a badge that somebody was given. */
@Injectable({ providedIn: 'root' })
export class AddonBadgesBadgeLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonBadgesBadgeLinkHandler';
  /**
   * Matches `/badges/badge.php?hash=abc` and `?x=1&hash=abc`, but not a link without a hash, so
   * `getActions` can count on that parameter.
   */
  override pattern = /\/badges\/badge\.php.*([?&]hash=)/;

  override getActions(_siteIds: string[], _url: string, { hash }: CoreContentLinksParams): CoreLinkHandlerAction[] {
    return [{ action: (siteId) => CoreNavigator.navigateToSitePath(`/${ADDON_BADGES_PAGE_NAME}/${hash}`, { siteId }) }];
  }

  override isEnabled(siteId: string): Promise<boolean> {
    return areBadgesEnabled(siteId);
  }
}

export const AddonBadgesBadgeLinkHandler = makeSingletonProxy(AddonBadgesBadgeLinkHandlerService);
