import { Injectable } from '@angular/core';
import { CoreBlockBaseHandler } from '@/core/features/block/classes/base-block-handler';
import { CoreBlockOnlyTitleComponent } from '@/core/features/block/components/only-title-block/only-title-block';
import type { CoreBlockDisplayData, CoreBlockRecord } from '@/core/features/block/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Leads to the calendar. */
@Injectable({ providedIn: 'root' })
export class AddonBlockCalendarMonthHandlerService extends CoreBlockBaseHandler {
  override name = 'AddonBlockCalendarMonth';
  override blockName = 'calendar_month';

  override getDisplayData(block: CoreBlockRecord, contextLevel: string, instanceId: number): CoreBlockDisplayData {
    return {
      title: 'addon.block_calendarmonth.pluginname',
      class: 'addon-block-calendar-month',
      component: CoreBlockOnlyTitleComponent,
      link: 'calendar',
      linkParams: contextLevel === 'course' ? { courseId: instanceId } : {},
      navOptions: { preferCurrentTab: false },
    };
  }
}

export const AddonBlockCalendarMonthHandler = makeSingletonProxy(AddonBlockCalendarMonthHandlerService);
