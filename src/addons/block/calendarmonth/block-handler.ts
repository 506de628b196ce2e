/*
 * Shows the calendar block as a mere title that links to the calendar page, so it needs no
 * component of its own and takes a general one from the core.
 */
import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to the calendar. */
@Injectable({ providedIn: 'root' })
export class AddonBlockCalendarMonthHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockCalendarMonth';
  override blockName = 'calendar_month';

  override async getDisplayData(
    block: CoreBlockRecord,
    contextLevel: string,
    instanceId: number,
  ): Promise<CoreBlockDisplayData> {
    // At course level the link carries the course: instanceId 7 gives a courseId of 7. At other
    // levels the parameters are empty, since instanceId is then not the id of a course.
    return {
      title: 'addon.block_calendarmonth.pluginname',
      class: 'addon-block-calendar-month',
      component: (await import('@/core/features/block/components/components.module')).CoreBlockOnlyTitleComponent,
      link: 'calendar',
      linkParams: contextLevel === 'course' ? { courseId: instanceId } : {},
      navOptions: { preferCurrentTab: false },
    };
  }
}

export const AddonBlockCalendarMonthHandler = makeSingletonProxy(AddonBlockCalendarMonthHandlerService);
