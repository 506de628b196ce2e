import type moment from 'moment';
import { AddonCalendarHelper, type AddonCalendarEventsByMonth } from '../services/calendar-helper';
import { AddonCalendarOffline } from '../services/calendar-offline';
import type { AddonCalendarEventToDisplay } from '../types';

/** What was done to events and the site doesn't know yet. */
export class AddonCalendarOfflineChanges {
  private events: AddonCalendarEventsByMonth = {};
  /** Ids of events of the site that were changed here. */
  private editedIds = new Set<number>();
  private deletedIds = new Set<number>();

  async load(): Promise<void> {
    const [events, deletedIds] = await Promise.all([
      AddonCalendarOffline.getAllEditedEvents(),
      AddonCalendarOffline.getAllDeletedEventsIds(),
    ]);
    this.events = AddonCalendarHelper.classifyIntoMonths(events);
    this.editedIds = new Set(events.map(({ id }) => id).filter((id) => id > 0));
    this.deletedIds = new Set(deletedIds);
  }

  setDeleted(id: number, deleted: boolean): void {
    if (deleted) this.deletedIds.add(id);
    else this.deletedIds.delete(id);
  }

  /** The events of a day as they will be once the site has got the changes. */
  merge(date: moment.Moment, online: AddonCalendarEventToDisplay[]): AddonCalendarEventToDisplay[] {
    const offline = this.events[AddonCalendarHelper.getMonthId(date)]?.[date.date()] ?? [];
    // `offline` holds the changed versions of these events
    const events = online.filter(({ id }) => !this.editedIds.has(id));
    [...events, ...offline].forEach((event) => (event.deleted = this.deletedIds.has(event.id)));
    return offline.length ? AddonCalendarHelper.sortEvents([...events, ...offline]) : events;
  }
}

/** Whether something of a day waits to be sent. */
export const hasOfflineChanges = (
  online: AddonCalendarEventToDisplay[],
  merged: AddonCalendarEventToDisplay[],
): boolean => online.length !== merged.length || merged.some(({ deleted, offline }) => deleted || offline);
