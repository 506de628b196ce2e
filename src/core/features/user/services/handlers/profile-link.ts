/*
 * Turns links to a user's page into a navigation to the profile page. The pattern picks the
 * addresses, isEnabled() turns some of them down, and the action reads the user and course from
 * the link's parameters.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';

/** Opens links to the site's pages about a user. */
@Injectable({ providedIn: 'root' })
export class CoreUserProfileLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'CoreUserProfileLinkHandler';
  override pattern = /(\/user\/view\.php)|(\/user\/profile\.php)/;

  override isEnabled(siteId: string, url: string): boolean {
    // The pattern is not anchored, so it also matches a user path inside a grade report's
    // parameters.
    return !url.includes('/grade/report/');
  }

  override getActions(siteIds: string[], url: string, { id, course }: CoreContentLinksParams): CoreLinkHandlerAction[] {
    void [siteIds, url];
    return [
      {
        action: async (siteId) => {
          // A missing or invalid id gives NaN, and that or 0 selects the user of the site in which
          // the link opens: "7" gives 7, "x" gives that user.
          const userId = parseInt(id, 10) || (await CoreSites.getSite(siteId)).getUserId();
          await CoreNavigator.navigateToSitePath('/user', { params: { courseId: course, userId }, siteId });
        },
      },
    ];
  }
}

export const CoreUserProfileLinkHandler = makeSingletonProxy(CoreUserProfileLinkHandlerService);
