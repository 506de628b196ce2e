/*
 * Builds the grid of a month on the device alone, with empty event lists. Days are added one by
 * one to the last week, a new week begins on the configured weekday, and padding fills the gaps
 * before the first and after the last day.
 */
import moment from 'moment';
import { CoreConfig } from '@/core/services/config';
import { CoreSites } from '@/core/services/sites';
import { ADDON_CALENDAR_STARTING_WEEK_DAY } from '../../constants';
import type { AddonCalendarMonth, AddonCalendarWeek } from '../../types';

const DAYS = 7;
const listOf = (length: number): number[] => Array.from({ length }, (_, index) => index);

/** The weekday with which weeks begin, from 0 for Sunday. */
async function getStartingWeekDay(siteId?: string): Promise<number> {
  // An empty setting counts as missing too, and weeks then begin on Monday. The device's own
  // setting goes before this one.
  const configured = (await CoreSites.getSite(siteId)).getStoredConfig('calendar_startwday') || '1';
  return Number(await CoreConfig.get(ADDON_CALENDAR_STARTING_WEEK_DAY, configured));
}

/** The days of a month without the site, and so without events. */
export async function getOfflineMonthWeeks(year: number, month: number, siteId?: string): Promise<AddonCalendarMonth> {
  const firstWeekDay = await getStartingWeekDay(siteId);
  // Cut to midnight, because the days below are midnights too and istoday needs the very same
  // moment.
  const today = moment().startOf('day');
  const first = moment({ year, month: month - 1 });
  const weeks: AddonCalendarWeek[] = [];
  for (let mday = 1; mday <= first.daysInMonth(); mday++) {
    const date = moment({ year, month: month - 1, date: mday });
    const weekday = date.day();
    if (mday === 1 || weekday === firstWeekDay) {
      // A month that begins on a Saturday, with weeks from Monday, gets (6 - 1 + 7) % 7 = 5
      // blanks. Later weeks get 0, as they begin on the first weekday.
      weeks.push({ prepadding: listOf((weekday - firstWeekDay + DAYS) % DAYS), postpadding: [], days: [] });
    }
    const isweekend = weekday === 0 || weekday === 6;
    weeks
      .at(-1)!
      .days.push({ mday, year, isweekend, istoday: date.isSame(today), ispast: date.isBefore(today), events: [] });
    // If the last day is a Wednesday and weeks begin on Monday, (1 - 3 + 7 - 1) % 7 = 4 blanks
    // follow, up to Sunday.
    if (mday === first.daysInMonth()) weeks.at(-1)!.postpadding = listOf((firstWeekDay - weekday + DAYS - 1) % DAYS);
  }
  return { weeks, daynames: [{ dayno: firstWeekDay }] };
}
