import moment from 'moment';
import { CoreConstants } from '@/core/constants';
import { CoreUtils } from '@/core/services/utils';
import type { AddonCalendarChangedEvent, AddonCalendarEvent } from '../../types';
import { AddonCalendar } from '../calendar';
import { daysOf } from '../calendar/stored-lists';

/**
 * Reads events that have changed again, and the pages on which they are, so that all is right without the site, too.
 * Never fails.
 */
export async function refreshAfterChangeEvents(events: AddonCalendarChangedEvent[], siteId?: string): Promise<void> {
  const toFetch: number[] = [];
  const toInvalidate: number[] = [];
  const week = 7 * CoreConstants.SECONDS_DAY;
  // The device still has the events as they were before the change. The days that a moved event has left have to be
  // read again, too.
  const before = await Promise.all(events.map((event) => getStored(event, siteId)));
  for (const { timestart, timeduration, repeatid, repeated } of events) {
    toFetch.push(timestart);
    toInvalidate.push(...daysOf({ timestart, timeduration }));
    for (let weeks = 1; weeks < repeated; weeks++) {
      toInvalidate.push(timestart + weeks * week);
      // the changed event may be in the middle of its series, with others before it
      if (repeatid) toInvalidate.push(timestart - weeks * week);
    }
  }
  toInvalidate.push(...before.flat().flatMap(daysOf));
  const ids = new Map(
    events.flatMap((event, index) => [event, ...before[index]].map(({ id }) => [id, event.deleted] as const)),
  );
  await CoreUtils.allPromisesIgnoringErrors([
    AddonCalendar.getUpcomingEvents(undefined, undefined, true, siteId),
    ...[...ids.keys()].map((id) => AddonCalendar.invalidateEvent(id, siteId)),
  ]);
  await CoreUtils.ignoreErrors(AddonCalendar.invalidateAllUpcomingEvents(siteId));

  const seen = new Set<string>();
  const isNew = (key: string): boolean => !seen.has(key) && !!seen.add(key);
  const forEach = (
    times: number[],
    ofMonth: (...date: [number, number]) => Promise<unknown>,
    ofDay: (...date: [number, number, number]) => Promise<unknown>,
  ) =>
    times.flatMap((time) => {
      const date = moment(time * 1000);
      const year = date.year();
      const month = date.month() + 1;
      const day = date.date();
      return [
        isNew(`${year}#${month}`) && ofMonth(year, month),
        isNew(`${year}#${month}#${day}`) && ofDay(year, month, day),
      ];
    });
  await CoreUtils.allPromisesIgnoringErrors([
    // otherwise the next change without a connection would undo this one
    ...[...ids].map(([id, isDeleted]) => !isDeleted && AddonCalendar.getEventById(id, siteId)),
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

/** What the device has of an event, or of its series when all of that has changed. */
async function getStored(
  { id, repeatid, repeated }: AddonCalendarChangedEvent,
  siteId?: string,
): Promise<AddonCalendarEvent[]> {
  const stored =
    repeated > 1 && repeatid
      ? AddonCalendar.getLocalEventsByRepeatIdFromLocalDb(repeatid, siteId)
      : AddonCalendar.getEventFromLocalDb(id, siteId).then((event) => [event]);
  // the device has never stored this event
  return stored.catch(() => []);
}
