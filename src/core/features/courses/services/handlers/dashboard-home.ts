import { Injectable } from '@angular/core';
import { CoreBlockDelegate } from '@/core/features/block/services/block-delegate';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreRxUtils } from '@/core/singletons/streams';
import { CoreCoursesDashboard } from '../dashboard';

/**
 * The first page of the app waits for this, so a stored answer is used at first. If the site answers something else
 * later, that is used the next time.
 */
const readingStrategy = CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND;

/** The dashboard, as a tab of the home page. */
@Injectable({ providedIn: 'root' })
export class CoreDashboardHomeHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = 'dashboard';

  name = 'CoreCoursesDashboard';
  priority = 1200;

  private readonly logger = CoreLogger.getInstance('CoreDashboardHomeHandlerService');

  isEnabled(): Promise<boolean> {
    return this.isEnabledForSite();
  }

  /** Whether a site has a dashboard with at least one block that the app can show. */
  async isEnabledForSite(siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    const [areBlocksDisabled, isDisabled, isAvailable] = await Promise.all([
      CoreBlockDelegate.areBlocksDisabled(site.getId()),
      CoreCoursesDashboard.isDisabled(site.getId()),
      CoreCoursesDashboard.isAvailable(site.getId()),
    ]);
    if (areBlocksDisabled || isDisabled) return false;

    // after the first login, the site is asked for both, so that is done at the same time
    const [setting, hasBlocks] = await Promise.all([
      CoreRxUtils.promiseOfFirstValue(site.getConfigObservable('enabledashboard', readingStrategy)).catch(() => '1'),
      !isAvailable || this.hasSupportedBlocks(site.getId()),
    ]);
    return setting !== '0' && hasBlocks;
  }

  getDisplayData(): CoreMainMenuHandlerData {
    return {
      title: 'core.courses.mykestro',
      page: CoreDashboardHomeHandlerService.PAGE_NAME,
      class: 'core-courses-dashboard-handler',
      icon: 'fas-gauge-high',
    };
  }

  private async hasSupportedBlocks(siteId: string): Promise<boolean> {
    try {
      const { mainBlocks, sideBlocks } = await CoreRxUtils.promiseOfFirstValue(
        CoreCoursesDashboard.getDashboardBlocksObservable({ siteId, readingStrategy }),
      );
      await CoreBlockDelegate.whenHandlersUpdated();
      return CoreBlockDelegate.hasSupportedBlock([...mainBlocks, ...sideBlocks]);
    } catch (error) {
      this.logger.error('Error getting Dashboard blocks', error);
      return true;
    }
  }
}

export const CoreDashboardHomeHandler = makeSingletonProxy(CoreDashboardHomeHandlerService);
