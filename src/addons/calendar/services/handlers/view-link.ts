/*
 * Takes links to the site's calendar page and opens the matching page of the app. The view in the
 * link is checked first; it then decides between a single day, the upcoming events and a month,
 * while time and course are carried over as page parameters.
 */
import { Injectable } from '@angular/core';
import { CoreContentLinksHandlerBase } from '@/core/features/contentlinks/classes/base-handler';
import type { CoreContentLinksParams, CoreLinkHandlerAction } from '@/core/features/contentlinks/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_CALENDAR_FEATURE_NAME } from '../../constants';

/**
 * Both lists serve the check in isEnabled, but only the upcoming one is asked for in the action:
 * what is in neither list and isn't a day opens as a month.
 */
const MONTH_VIEWS = ['month', 'mini', 'minithree'];
const UPCOMING_VIEWS = ['upcoming', 'upcoming_mini'];

/** Opens links to the site's calendar. */
@Injectable({ providedIn: 'root' })
export class AddonCalendarViewLinkHandlerService extends CoreContentLinksHandlerBase {
  override name = 'AddonCalendarViewLinkHandler';
  override pattern = /\/calendar\/view\.php/;

  override async isEnabled(siteId: string, _url: string, { view }: Partial<CoreContentLinksParams>): Promise<boolean> {
    // A link without a view passes and later opens a month. An unknown view is refused before the
    // site is loaded.
    if (view && ![...MONTH_VIEWS, ...UPCOMING_VIEWS, 'day'].includes(view)) return false;
    return !(await CoreSites.getSite(siteId)).isFeatureDisabled(ADDON_CALENDAR_FEATURE_NAME);
  }

  override getActions(
    _siteIds: string[],
    _url: string,
    { view, time, course: courseId }: Partial<CoreContentLinksParams>,
  ): CoreLinkHandlerAction[] {
    // The link has seconds, Date needs milliseconds. Without a time, the current day is used.
    const date = time ? new Date(Number(time) * 1000) : new Date();
    const year = date.getFullYear();
    // Date counts months from 0: a time of 1700000000 is in November 2023, where getMonth() gives
    // 10 and the page gets 11.
    const month = date.getMonth() + 1;
    return [
      {
        action: async (siteId) => {
          if (view === 'day') {
            await CoreNavigator.navigateToSitePath('/calendar/day', {
              siteId,
              params: { courseId, year, month, day: date.getDate() },
            });
          } else {
            // The upcoming list starts from no date, so year and month are left out for it.
            const params =
              view && UPCOMING_VIEWS.includes(view) ? { courseId, upcoming: true } : { courseId, year, month };
            await CoreNavigator.navigateToSitePath('/calendar/index', { siteId, params, preferCurrentTab: false });
          }
        },
      },
    ];
  }
}

export const AddonCalendarViewLinkHandler = makeSingletonProxy(AddonCalendarViewLinkHandlerService);
