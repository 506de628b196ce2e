/*
 * Shows the upcoming events block as a mere title that links to the calendar page, with a
 * parameter that asks for the upcoming events. The course is added when the block belongs to one.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to the next events in the calendar. */
@Injectable({ providedIn: 'root' })
export class AddonBlockCalendarUpcomingHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockCalendarUpcoming';
  override blockName = 'calendar_upcoming';

  override async getDisplayData(
    block: CoreBlockRecord,
    contextLevel: string,
    instanceId: number,
  ): Promise<CoreBlockDisplayData> {
    // The site home has a course id as well, but its block is not limited to that course.
    const isCourse = contextLevel === 'course' && instanceId !== CoreSites.getCurrentSiteHomeId();
    // Spreading false adds nothing: course 7 gives upcoming and a courseId of 7, while the site
    // home gives upcoming alone.
    return {
      title: 'addon.block_calendarupcoming.pluginname',
      class: 'addon-block-calendar-upcoming',
      component: (await import('@/core/features/block/components/components.module')).CoreBlockOnlyTitleComponent,
      link: 'calendar',
      linkParams: { upcoming: true, ...(isCourse && { courseId: instanceId }) },
    };
  }
}

export const AddonBlockCalendarUpcomingHandler = makeSingletonProxy(AddonBlockCalendarUpcomingHandlerService);
