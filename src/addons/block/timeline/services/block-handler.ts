/*
 * Describes the timeline block to the block feature and decides whether the site offers it. The
 * component comes from a dynamic import of its module, so it is loaded when the display data is
 * asked for.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData } from '@/core/features/block/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreCoursesDashboard } from '@/core/features/courses/services/dashboard';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows what the user has to do. */
@Injectable({ providedIn: 'root' })
export class AddonBlockTimelineHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockTimeline';
  override blockName = 'timeline';

  override async isEnabled(): Promise<boolean> {
    // A disabled dashboard rules the block out whatever the version. Below 3.6, or without a
    // current site, it is also ruled out when the list of my courses is disabled.
    return (
      !CoreCoursesDashboard.isDisabledInSite() &&
      (!!CoreSites.getCurrentSite()?.isVersionGreaterEqualThan('3.6') || !CoreCourses.isMyCoursesDisabledInSite())
    );
  }

  override async getDisplayData(): Promise<CoreBlockDisplayData> {
    return {
      title: 'addon.block_timeline.pluginname',
      class: 'addon-block-timeline',
      component: (await import('../components/components.module')).AddonBlockTimelineComponent,
    };
  }
}

export const AddonBlockTimelineHandler = makeSingletonProxy(AddonBlockTimelineHandlerService);
