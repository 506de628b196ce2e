/*
 * Tells the block feature when the course overview can be shown and which component, title and
 * style class it has.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the user's courses. */
@Injectable({ providedIn: 'root' })
export class AddonBlockMyOverviewHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockMyOverview';
  override blockName = 'myoverview';

  /**
   * From version 3.6 on the block is available even if "my courses" is disabled for the app. On
   * older sites, or without a current site, that setting decides.
   */
  override async isEnabled(): Promise<boolean> {
    return !!CoreSites.getCurrentSite()?.isVersionGreaterEqualThan('3.6') || !CoreCourses.isMyCoursesDisabledInSite();
  }

  /**
   * The component is imported on demand, so its code is loaded only when the block is first
   * displayed.
   */
  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_myoverview.pluginname',
      class: 'addon-block-myoverview',
      component: (await import('../components/myoverview/myoverview')).AddonBlockMyOverviewComponent,
    };
  }
}

export const AddonBlockMyOverviewHandler = makeSingletonProxy(AddonBlockMyOverviewHandlerService);
