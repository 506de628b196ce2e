/*
 * Tells the main menu whether the calendar has a tab, which depends on the current site, and what
 * the tab looks like and opens.
 */
import { Injectable } from '@angular/core';
import type { CoreMainMenuHandler, CoreMainMenuHandlerData } from '@/core/features/mainmenu/types';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_CALENDAR_FEATURE_NAME, ADDON_CALENDAR_PAGE_NAME } from '../../constants';

/** The calendar as a tab of the main menu. */
@Injectable({ providedIn: 'root' })
export class AddonCalendarMainMenuHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = ADDON_CALENDAR_PAGE_NAME;

  name = 'AddonCalendar';
  priority = 550;

  async isEnabled(): Promise<boolean> {
    // Asked anew on each call, because another site can become the current one and have the
    // feature disabled.
    return !CoreSites.getRequiredCurrentSite().isFeatureDisabled(ADDON_CALENDAR_FEATURE_NAME);
  }

  getDisplayData(): CoreMainMenuHandlerData {
    // The title is a translation key, not finished text.
    return {
      icon: 'far-calendar',
      title: 'addon.calendar.calendar',
      page: ADDON_CALENDAR_PAGE_NAME,
      class: 'addon-calendar-handler',
    };
  }
}

export const AddonCalendarMainMenuHandler = makeSingletonProxy(AddonCalendarMainMenuHandlerService);
