import moment from 'moment';
import { updateStored, updateStoredStartingWith } from '@/core/classes/site/invalidate';
import { CoreTimeUtils } from '@/core/services/time-utils';
import type { AddonCalendarEvent, AddonCalendarMonth } from '../../types';
import type { AddonCalendarReads } from './reads';

/** Sites may send null in place of an empty list. */
interface EventList {
  events: AddonCalendarEvent[] | null;
}

const add =
  (event: AddonCalendarEvent) =>
  (list?: EventList): void => {
    if (list) list.events = [...(list.events ?? []), event].sort((a, b) => a.timestart - b.timestart);
  };

/**
 * Puts changed events in the place of older ones, in all stored days and months and among what comes next. So they are
 * seen there also when the site can't be asked again.
 */
export async function replaceInStoredLists(
  keys: AddonCalendarReads,
  isOld: (event: AddonCalendarEvent) => boolean,
  changed: AddonCalendarEvent[],
  siteId?: string,
): Promise<void> {
  const remove = (list: EventList): void => {
    list.events = (list.events ?? []).filter((event) => !isOld(event));
  };
  const removeFromMonth = ({ weeks }: AddonCalendarMonth): void => daysIn(weeks).forEach(remove);
  await Promise.all([
    updateStoredStartingWith(keys.getDayEventsPrefixCacheKey(), remove, siteId),
    updateStoredStartingWith(keys.getMonthlyEventsPrefixCacheKey(), removeFromMonth, siteId),
    updateStoredStartingWith(keys.getUpcomingEventsPrefixCacheKey(), remove, siteId),
  ]);
  for (const event of changed) {
    const addToEach = daysOf(event).flatMap((time) => {
      const date = moment(time * 1000);
      const [year, month, day] = [date.year(), date.month() + 1, date.date()];
      const addToMonth = ({ weeks }: AddonCalendarMonth): void =>
        add(event)(daysIn(weeks).find((one) => one.mday === day));
      return [
        updateStored(keys.getDayEventsCacheKey(year, month, day), add(event), siteId),
        updateStored(keys.getMonthlyEventsCacheKey(year, month), addToMonth, siteId),
      ];
    });
    const isOver = event.timestart + event.timeduration < CoreTimeUtils.timestamp();
    await Promise.all([...addToEach, !isOver && updateStored(keys.getUpcomingEventsCacheKey(), add(event), siteId)]);
  }
}

const daysIn = (weeks: AddonCalendarMonth['weeks']) => weeks.flatMap(({ days }) => days);

/** A time on each of the days on which an event can be seen, in seconds. */
export function daysOf({ timestart, timeduration = 0 }: { timestart: number; timeduration?: number }): number[] {
  const days = [timestart];
  const end = timestart + timeduration;
  for (
    const day = moment(timestart * 1000)
      .startOf('day')
      .add(1, 'day');
    day.unix() < end;
    day.add(1, 'day')
  )
    days.push(day.unix());
  return days;
}
