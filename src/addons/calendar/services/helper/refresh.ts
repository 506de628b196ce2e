import moment from 'moment';
import { CoreConstants } from '@/core/constants';
import { CoreUtils } from '@/core/services/utils';
import type { AddonCalendarChangedEvent } from '../../types';
import { AddonCalendar } from '../calendar';

/** Reads the pages on which events have changed again, so that they are right without the site, too. Never fails. */
export async function refreshAfterChangeEvents(events: AddonCalendarChangedEvent[], siteId?: string): Promise<void> {
  const toFetch: number[] = [], toInvalidate: number[] = [], week = 7 * CoreConstants.SECONDS_DAY;
  await CoreUtils.allPromisesIgnoringErrors([
    AddonCalendar.getUpcomingEvents(undefined, undefined, true, siteId),
    ...events.map(async ({ id, repeatid, timestart, repeated }) => {
      toFetch.push(timestart);
      for (let weeks = 1; weeks < repeated; weeks++) {
        toInvalidate.push(timestart + weeks * week);
        if (repeatid) toInvalidate.push(timestart - weeks * week); // it may stand anywhere in its series
      }
      const series = repeated > 1 && repeatid ? await AddonCalendar.getLocalEventsByRepeatIdFromLocalDb(repeatid, siteId) : [{ id }];
      await Promise.all(series.map((event) => AddonCalendar.invalidateEvent(event.id, siteId)));
    }),
  ]);
  await CoreUtils.ignoreErrors(AddonCalendar.invalidateAllUpcomingEvents(siteId));

  const seen = new Set<string>(), isNew = (key: string): boolean => !seen.has(key) && !!seen.add(key);
  const forEach = (times: number[], ofMonth: (...date: [number, number]) => Promise<unknown>, ofDay: (...date: [number, number, number]) => Promise<unknown>) =>
    times.flatMap((time) => {
      const date = moment(time * 1000), year = date.year(), month = date.month() + 1, day = date.date();
      return [isNew(`${year}#${month}`) && ofMonth(year, month), isNew(`${year}#${month}#${day}`) && ofDay(year, month, day)];
    });
  await CoreUtils.allPromisesIgnoringErrors([
    ...forEach(
      toFetch,
      (year, month) => AddonCalendar.getMonthlyEvents(year, month, undefined, undefined, true, siteId),
      (year, month, day) => AddonCalendar.getDayEvents(year, month, day, undefined, undefined, true, siteId),
    ),
    ...forEach(
      toInvalidate,
      (year, month) => AddonCalendar.invalidateMonthlyEvents(year, month, siteId),
      (year, month, day) => AddonCalendar.invalidateDayEvents(year, month, day, siteId),
    ),
  ]);
}
