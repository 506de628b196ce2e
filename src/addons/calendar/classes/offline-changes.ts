import type moment from 'moment';
import { hasBecome } from '../services/calendar';
import { AddonCalendarHelper, type AddonCalendarEventsByMonth } from '../services/calendar-helper';
import { AddonCalendarOffline } from '../services/calendar-offline';
import type { AddonCalendarOfflineEvent } from '../services/database';
import type { AddonCalendarEvent, AddonCalendarEventToDisplay } from '../types';

/** What was done to events and the site doesn't know yet. */
export class AddonCalendarOfflineChanges {
  private events: AddonCalendarEventsByMonth = {};
  private waiting: AddonCalendarOfflineEvent[] = [];
  private deletedIds = new Set<number>();

  async load(): Promise<void> {
    const [events, deletedIds] = await Promise.all([
      AddonCalendarOffline.getAllEditedEvents(),
      AddonCalendarOffline.getAllDeletedEventsIds(),
    ]);
    this.events = AddonCalendarHelper.classifyIntoMonths(events);
    this.waiting = events;
    this.deletedIds = new Set(deletedIds);
  }

  setDeleted(id: number, deleted: boolean): void {
    if (deleted) this.deletedIds.add(id);
    else this.deletedIds.delete(id);
  }

  /** The events of a day as they will be once the site has got the changes. */
  merge(date: moment.Moment, online: AddonCalendarEventToDisplay[]): AddonCalendarEventToDisplay[] {
    const offline = this.events[AddonCalendarHelper.getMonthId(date)]?.[date.date()] ?? [];
    const events = withoutWaiting(online, this.waiting);
    [...events, ...offline].forEach((event) => (event.deleted = this.deletedIds.has(event.id)));
    return offline.length ? AddonCalendarHelper.sortEvents([...events, ...offline]) : events;
  }
}

/**
 * Leaves out the events whose latest version waits on the device. A new one may have arrived though the site's answer was
 * lost.
 */
export function withoutWaiting<T extends AddonCalendarEvent>(online: T[], waiting: AddonCalendarOfflineEvent[]): T[] {
  const rest = [...online];
  for (const event of waiting) {
    const index = rest.findIndex((one) => one.id === event.id || hasBecome(event, one));
    if (index >= 0) rest.splice(index, 1);
  }
  return rest;
}

/** Whether something of a day waits to be sent. */
export const hasOfflineChanges = (
  online: AddonCalendarEventToDisplay[],
  merged: AddonCalendarEventToDisplay[],
): boolean => online.length !== merged.length || merged.some(({ deleted, offline }) => deleted || offline);
