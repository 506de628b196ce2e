/*
 * Sends links that end in "/my" or "/my/" to the dashboard tab of the home page. Whether such a
 * link is taken at all is left to the handler of that tab, so link and tab follow the same
 * conditions for a site.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreMainMenuHomeHandlerService } from '@/core/features/mainmenu/services/handlers/mainmenu';
import { CoreNavigator } from '@/core/services/navigator';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreDashboardHomeHandler, CoreDashboardHomeHandlerService } from './dashboard-home';

/** Opens links to the dashboard. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesDashboardLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'CoreCoursesDashboardLinkHandler';
  /**
   * Nothing may follow the last slash, so "/my/courses.php" doesn't match.
   */
  override pattern = /\/my\/?$/;

  override isEnabled(siteId: string): Promise<boolean> {
    return CoreDashboardHomeHandler.isEnabledForSite(siteId);
  }

  override getActions(): CoreLinkHandlerAction[] {
    // The dashboard is a tab inside the home page, so the path needs the names of both pages, in
    // this order.
    const path = `/${CoreMainMenuHomeHandlerService.PAGE_NAME}/${CoreDashboardHomeHandlerService.PAGE_NAME}`;
    return [{ action: (siteId) => CoreNavigator.navigateToSitePath(path, { preferCurrentTab: false, siteId }) }];
  }
}

export const CoreCoursesDashboardLinkHandler = makeSingletonProxy(CoreCoursesDashboardLinkHandlerService);
