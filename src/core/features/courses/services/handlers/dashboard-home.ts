import { Injectable } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';

/** The dashboard, as a tab of the home page. */
@Injectable({ providedIn: 'root' })
export class CoreDashboardHomeHandlerService {
  /** Whether a site has a dashboard. */
  async isEnabledForSite(siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    if (site.isFeatureDisabled('CoreMainMenuDelegate_CoreCoursesDashboard')) return false;
    return await site.getConfig('enabledashboard').catch(() => '1') !== '0';
  }
}

export const CoreDashboardHomeHandler = makeSingletonProxy(CoreDashboardHomeHandlerService);
