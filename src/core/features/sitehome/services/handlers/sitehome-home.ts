import { Injectable } from '@angular/core';
import { CoreSiteHomePage } from '@/core/classes/site/constants';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreSiteHome } from '../sitehome';

/** The front page of the site, as a tab of the home page. */
@Injectable({ providedIn: 'root' })
export class CoreSiteHomeHomeHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = 'site';

  name = 'CoreSiteHomeDashboard';
  priority = 1100;

  isEnabled(): Promise<boolean> {
    return this.isEnabledForSite();
  }

  /** Whether the front page of a site has something to show. */
  isEnabledForSite(siteId?: string): Promise<boolean> {
    return CoreSiteHome.isAvailable(siteId);
  }

  getDisplayData(): CoreMainMenuHandlerData {
    const isHome = CoreSites.getCurrentSite()?.getInfo()?.userhomepage === CoreSiteHomePage.HOMEPAGE_SITE;
    return {
      title: 'core.sitehome.sitehome',
      page: CoreSiteHomeHomeHandlerService.PAGE_NAME,
      class: 'core-sitehome-dashboard-handler',
      icon: 'fas-house',
      // when the site opens its front page after the login, the tab comes before the dashboard
      priority: this.priority + (isHome ? 200 : 0),
    };
  }
}

export const CoreSiteHomeHomeHandler = makeSingletonProxy(CoreSiteHomeHomeHandlerService);
