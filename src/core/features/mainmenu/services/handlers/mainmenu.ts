/*
 * Describes the home entry of the main menu. The entry is enabled if the current site offers the
 * dashboard or the site home, and its page name is also what identifies its tab.
 */
import { Injectable } from '@angular/core';
import { CoreDashboardHomeHandler } from '@/core/features/courses/services/handlers/dashboard-home';
import { CoreSiteHomeHomeHandler } from '@/core/features/sitehome/services/handlers/sitehome-home';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '../../types';

/** The home tab. It is only shown when the site has something for it. */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuHomeHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = 'home';

  name = 'CoreHome';
  /**
   * Higher numbers come first, so this entry gets a tab before those below 1000.
   */
  priority = 1000;

  async isEnabled(): Promise<boolean> {
    // Read once before waiting, so both checks are about the same site.
    const siteId = CoreSites.getCurrentSiteId();
    return (
      (await CoreDashboardHomeHandler.isEnabledForSite(siteId)) || CoreSiteHomeHomeHandler.isEnabledForSite(siteId)
    );
  }

  getDisplayData(): CoreMainMenuHandlerData {
    return {
      icon: 'fas-gauge-high',
      title: 'core.mainmenu.home',
      page: CoreMainMenuHomeHandlerService.PAGE_NAME,
      class: 'core-home-handler',
    };
  }
}

export const CoreMainMenuHomeHandler = makeSingletonProxy(CoreMainMenuHomeHandlerService);
