import { Injectable } from '@angular/core';
import { noteSent, type Sent } from '@/core/classes/arrived';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import type { AddonCalendarFormData } from '../types';
import {
  ADDON_CALENDAR_DELETED_EVENTS_TABLE as DELETED,
  ADDON_CALENDAR_OFFLINE_EVENTS_TABLE as EVENTS,
  type AddonCalendarOfflineDeletedEvent,
  type AddonCalendarOfflineEvent,
} from './database';

/** By these members, an event that was sent is recognized among those of the site. */
export type AddonCalendarSentEvent = Pick<AddonCalendarOfflineEvent, 'name' | 'timestart' | 'eventtype'>;

export const toSentEvent = ({ name, timestart, eventtype }: AddonCalendarSentEvent): AddonCalendarSentEvent => ({
  name,
  timestart,
  eventtype,
});

/** When events of a series begin after a change of all, by id. */
export const getStarts = ({ starts }: Pick<AddonCalendarOfflineEvent, 'starts'>): Record<number, number> | undefined =>
  starts ? (JSON.parse(starts) as Record<number, number>) : undefined;

/** All changes of an event that wait, oldest first. */
export const getWaitingChanges = (event: AddonCalendarOfflineEvent): AddonCalendarOfflineEvent[] => [
  ...(event.earlier ? (JSON.parse(event.earlier) as AddonCalendarOfflineEvent[]) : []),
  { ...event, earlier: null },
];

/** Keeps events that were made, changed or deleted until the site knows. */
@Injectable({ providedIn: 'root' })
export class AddonCalendarOfflineProvider {
  private lastNewId = 0;

  /** @param eventId Nothing for a new event. */
  async toEventRow(
    eventId: number | undefined,
    data: AddonCalendarFormData,
    siteId?: string,
  ): Promise<CoreWaitingRow<AddonCalendarOfflineEvent>> {
    const site = await CoreSites.getSite(siteId);
    const timecreated = Date.now();
    const replaced = eventId ? await this.getEvent(eventId, siteId).catch(() => undefined) : undefined;
    const earlier = replaced ? getWaitingChanges(replaced) : [];
    const ofSeries = data.repeatid ? await this.getChangesOfSeries(data.repeatid, siteId) : [];
    // A change of a series moves the other events by as much as this one, and changes what they were. So it can't take the
    // place of the change before, nor the next one the place of what was done before it.
    if (!data.repeateditall && !ofSeries.some(({ repeateditall }) => repeateditall)) earlier.pop();
    const event: AddonCalendarOfflineEvent = {
      id: eventId || this.createId(timecreated),
      name: data.name,
      timestart: data.timestart,
      eventtype: data.eventtype,
      categoryid: data.categoryid,
      courseid: data.courseid,
      groupcourseid: data.groupcourseid,
      groupid: data.groupid,
      description: data.description.text,
      location: data.location,
      duration: data.duration,
      timedurationuntil: data.timedurationuntil,
      timedurationminutes: data.timedurationminutes === undefined ? null : Number(data.timedurationminutes),
      repeat: data.repeat ? 1 : 0,
      repeats: data.repeats,
      repeatid: data.repeatid,
      repeateditall: data.repeateditall ? 1 : 0,
      timecreated,
      userid: site.getUserId(),
      sent: replaced?.sent ?? null,
      earlier: earlier.length ? JSON.stringify(earlier) : null,
    };
    return toWaitingRow(site, EVENTS, event);
  }

  async saveEvent(
    ...event: Parameters<AddonCalendarOfflineProvider['toEventRow']>
  ): Promise<AddonCalendarOfflineEvent> {
    const row = await this.toEventRow(...event);
    await storeRows([row]);
    return row.record;
  }

  /** Remembers the version of a new event that is being sent. If no answer comes, the site may still have got it. */
  async noteSent(id: number, sent: Sent<AddonCalendarSentEvent>, siteId: string): Promise<void> {
    await noteSent({ siteId, table: EVENTS, key: { id } }, sent);
  }

  /** Rejects when there is none. */
  async getEvent(id: number, siteId?: string): Promise<AddonCalendarOfflineEvent> {
    return (await CoreSites.getSiteDb(siteId)).getRecord(EVENTS, { id });
  }

  async getAllEditedEvents(siteId?: string): Promise<AddonCalendarOfflineEvent[]> {
    return (await CoreSites.getSiteDb(siteId)).getAllRecords(EVENTS);
  }

  /** The changes of events of a series, in the order in which they were made. */
  async getChangesOfSeries(repeatid: number, siteId?: string): Promise<AddonCalendarOfflineEvent[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const events = await db.getRecords<AddonCalendarOfflineEvent>(EVENTS, { repeatid });
    return events.flatMap(getWaitingChanges).sort((first, second) => first.timecreated - second.timecreated);
  }

  async getAllEditedEventsIds(siteId?: string): Promise<number[]> {
    return (await this.getAllEditedEvents(siteId)).map(({ id }) => id);
  }

  async hasEditedEvents(siteId?: string): Promise<boolean> {
    return (await this.getAllEditedEvents(siteId).catch(() => [])).length > 0;
  }

  /** Forgets an older change of an event, and those before it. */
  async forgetEarlierChange({ id, timecreated }: AddonCalendarOfflineEvent, siteId: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    for (const event of await db.getRecords<AddonCalendarOfflineEvent>(EVENTS, { id })) {
      const left = getWaitingChanges(event).slice(0, -1);
      const earlier = JSON.stringify(left.filter((change) => change.timecreated > timecreated));
      await db.updateRecords(EVENTS, { earlier }, { id });
    }
  }

  async deleteEvent(id: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(EVENTS, { id });
  }

  async deleteChangesOfSeries(repeatid: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(EVENTS, { repeatid });
  }

  /** @param deleteAll Whether the whole series is meant. */
  async toDeletionRow(id: number, name: string, deleteAll = false, siteId?: string): Promise<CoreWaitingRow> {
    const record: AddonCalendarOfflineDeletedEvent = {
      id,
      name: name || '',
      repeat: deleteAll ? 1 : 0,
      timemodified: Date.now(),
    };
    return toWaitingRow(await CoreSites.getSite(siteId), DELETED, record);
  }

  async markDeleted(...deletion: Parameters<AddonCalendarOfflineProvider['toDeletionRow']>): Promise<void> {
    await storeRows([await this.toDeletionRow(...deletion)]);
  }

  async unmarkDeleted(id: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(DELETED, { id });
  }

  /** Rejects when the event is not to be deleted. */
  async getDeletedEvent(id: number, siteId?: string): Promise<AddonCalendarOfflineDeletedEvent> {
    return (await CoreSites.getSiteDb(siteId)).getRecord(DELETED, { id });
  }

  async isEventDeleted(id: number, siteId?: string): Promise<boolean> {
    return !!(await this.getDeletedEvent(id, siteId).catch(() => undefined));
  }

  async getAllDeletedEvents(siteId?: string): Promise<AddonCalendarOfflineDeletedEvent[]> {
    return (await CoreSites.getSiteDb(siteId)).getAllRecords(DELETED);
  }

  async getAllDeletedEventsIds(siteId?: string): Promise<number[]> {
    return (await this.getAllDeletedEvents(siteId)).map(({ id }) => id);
  }

  async getAllEventsIds(siteId?: string): Promise<number[]> {
    return [
      ...new Set([...(await this.getAllDeletedEventsIds(siteId)), ...(await this.getAllEditedEventsIds(siteId))]),
    ];
  }

  async hasOfflineData(siteId?: string): Promise<boolean> {
    return (await this.getAllEventsIds(siteId)).length > 0;
  }

  /** A new id for an event. It is negative, and unique even if several events are created within a millisecond. */
  private createId(time: number): number {
    this.lastNewId = Math.min(-time, this.lastNewId - 1);
    return this.lastNewId;
  }
}

export const AddonCalendarOffline = makeSingletonProxy(AddonCalendarOfflineProvider);
