import { CoreReminders } from '@/core/features/reminders/services/reminders';
import { DEFAULT_REMINDER_TIMEBEFORE } from '@/core/features/reminders/constants';
import type { CoreReminderData, CoreReminderRecord } from '@/core/features/reminders/types';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { ADDON_CALENDAR_COMPONENT as component, AddonCalendarEventType } from '../../constants';
import type { AddonCalendarEvent } from '../../types';
import { ADDON_CALENDAR_EVENTS_TABLE as TABLE, type AddonCalendarEventDBRecord } from '../database';

type EventForReminders = Pick<AddonCalendarEvent, 'id' | 'name' | 'timestart' | 'eventtype'> & { url?: string | null };

export interface AddonCalendarStoreOptions {
  siteId?: string;
  /** Whether an event that the device has not seen yet gets the reminder that the site sets by default. */
  addDefaultReminder?: boolean;
}

/** The events that the device has seen, and their reminders. */
export class AddonCalendarLocalEvents {
  /**
   * The last change of each event that is being stored, by site and event. Two pages may bring the same new event at
   * once, and only one of them must give it a reminder.
   */
  private readonly storing = new Map<string, Promise<void>>();

  getEventType({ modulename, eventtype }: Pick<AddonCalendarEvent, 'modulename' | 'eventtype'>): string {
    return modulename ? AddonCalendarEventType.COURSE : eventtype;
  }

  // Events.

  /** Rejects when the device has never seen it. */
  async getEventFromLocalDb(id: number, siteId?: string): Promise<AddonCalendarEvent> {
    const db = await CoreSites.getSiteDb(siteId);
    return this.toEvent(await db.getRecord<AddonCalendarEventDBRecord>(TABLE, { id }));
  }

  async getAllEventsFromLocalDb(siteId?: string): Promise<AddonCalendarEvent[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return (await db.getAllRecords<AddonCalendarEventDBRecord>(TABLE)).map((record) => this.toEvent(record));
  }

  async getLocalEventsByRepeatIdFromLocalDb(repeatId: number, siteId?: string): Promise<AddonCalendarEvent[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return (await db.getRecords<AddonCalendarEventDBRecord>(TABLE, { repeatid: repeatId })).map((record) =>
      this.toEvent(record),
    );
  }

  /** Keeps an event, one change of it at a time. */
  async storeEventInLocalDb(
    event: AddonCalendarEvent,
    { siteId, addDefaultReminder = true }: AddonCalendarStoreOptions = {},
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const id = site.getId();
    const key = `${id}#${event.id}`;
    const running = this.storing.get(key) ?? Promise.resolve();
    const store = running
      .catch(() => undefined)
      .then(async () => {
        if (addDefaultReminder) await this.addDefaultEventReminder(event, id);
        const db = site.getDb();
        const record = toRecord(event);
        const [old] = await db.getRecords<AddonCalendarEventDBRecord>(TABLE, { id: event.id });
        // not every answer has all fields: the others keep their stored values
        await db.insertRecord(TABLE, { ...old, ...record });
      });
    this.storing.set(key, store);
    await store.finally(() => {
      if (this.storing.get(key) === store) this.storing.delete(key);
    });
  }

  async storeEventsInLocalDB(events: AddonCalendarEvent[], options?: AddonCalendarStoreOptions): Promise<void> {
    await Promise.all(events.map((event) => this.storeEventInLocalDb(event, options)));
  }

  /**
   * Keeps events, and their reminders in step with them. Pages call it with whole months, most of which the device
   * knows.
   */
  async updateLocalEvents(events: AddonCalendarEvent[], options: AddonCalendarStoreOptions = {}): Promise<void> {
    if (!events.length) return;
    const siteId = options.siteId ?? CoreSites.getCurrentSiteId();
    await this.storeEventsInLocalDB(await this.findNews(events, siteId), { ...options, siteId });
    await this.updateEventsReminders(events, siteId);
  }

  /** Forgets an event that is no more, with its reminders. */
  async deleteLocalEvent(id: number, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await CoreUtils.allPromisesIgnoringErrors([
      db.deleteRecords(TABLE, { id }),
      CoreReminders.removeReminders({ instanceId: id, component }, siteId),
    ]);
  }

  // Reminders.

  getEventReminders(eventId: number, siteId?: string): Promise<CoreReminderRecord[]> {
    return CoreReminders.getReminders({ instanceId: eventId, component }, siteId);
  }

  /** @param timebefore How long before the event, in seconds. */
  async addEventReminder(
    event: EventForReminders,
    timebefore = DEFAULT_REMINDER_TIMEBEFORE,
    siteId?: string,
  ): Promise<void> {
    if ((await this.getEventReminders(event.id, siteId)).some((reminder) => reminder.timebefore === timebefore)) return;
    await CoreReminders.addReminder(toReminder(event, timebefore), siteId);
  }

  /** Only for an event that the device has never seen: what the user has removed does not come back. */
  async addDefaultEventReminder(event: EventForReminders, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    if ((await db.countRecords(TABLE, { id: event.id })) || (await this.getEventReminders(event.id, siteId)).length)
      return;
    await this.addEventReminder(event, undefined, siteId);
  }

  async deleteEventReminder(id: number, siteId?: string): Promise<void> {
    await CoreReminders.removeReminder(id, siteId);
  }

  /** Gives the reminders of events the events' dates and names. What is past is no longer told. */
  async updateEventsReminders(events: EventForReminders[], siteId?: string): Promise<void> {
    const byId = new Map(events.map((event) => [event.id, event]));
    const reminders = await CoreReminders.getRemindersOfInstances(component, [...byId.keys()], siteId);
    await Promise.all(
      reminders.map(async (reminder) => {
        const { name: title, timestart: time } = byId.get(reminder.instanceId)!;
        if (reminder.time !== time || reminder.title !== title)
          await CoreReminders.updateReminder({ ...reminder, time, title }, siteId);
      }),
    );
  }

  /** The events that are new to the device, or that have changed. */
  private async findNews(events: AddonCalendarEvent[], siteId: string): Promise<AddonCalendarEvent[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const records = await db.getRecordsList<AddonCalendarEventDBRecord>(
      TABLE,
      'id',
      events.map(({ id }) => id),
    );
    const known = new Map(records.map((record) => [record.id, new Map(Object.entries(record))]));
    return events.filter((event) => {
      const old = known.get(event.id);
      return (
        !old || Object.entries(toRecord(event)).some(([name, value]) => (value ?? null) !== (old.get(name) ?? null))
      );
    });
  }

  private toEvent(record: AddonCalendarEventDBRecord): AddonCalendarEvent {
    const parse = <T>(text?: string | null): T | undefined =>
      text ? CoreTextUtils.parseJSON<T | undefined>(text, undefined) : undefined;
    const flag = (value?: number | null): boolean | undefined => (typeof value === 'number' ? !!value : undefined);
    const present = Object.fromEntries(
      Object.entries(record).filter(([, value]) => value !== null),
    ) as AddonCalendarEventDBRecord;
    return {
      ...(present as object),
      category: parse(record.category),
      course: parse(record.course),
      subscription: parse(record.subscription),
      canedit: flag(record.canedit),
      candelete: flag(record.candelete),
      isactionevent: flag(record.isactionevent),
      islastday: flag(record.islastday),
      draggable: flag(record.draggable),
    } as AddonCalendarEvent;
  }
}

export function toReminder(
  { id: instanceId, name: title, timestart: time, eventtype: type, url }: EventForReminders,
  timebefore = DEFAULT_REMINDER_TIMEBEFORE,
): CoreReminderData {
  return { component, instanceId, type, time, timebefore, title, url: url ?? '' };
}

/** What an answer of the site tells of an event. */
function toRecord(event: AddonCalendarEvent): AddonCalendarEventDBRecord {
  const { category, course, subscription, canedit, candelete, isactionevent, islastday, draggable } = event;
  const bit = (value?: boolean): number => (value ? 1 : 0);
  const json = (value?: object | null): string | null => (value ? JSON.stringify(value) : null);
  return {
    id: event.id,
    name: event.name,
    description: event.description ?? '',
    eventtype: event.eventtype,
    timestart: event.timestart,
    timeduration: event.timeduration,
    categoryid: event.categoryid,
    groupid: event.groupid,
    userid: event.userid,
    instance: event.instance,
    modulename: event.modulename,
    timemodified: event.timemodified,
    repeatid: event.repeatid,
    visible: event.visible,
    ...(event.uuid !== undefined && {
      courseid: event.courseid,
      uuid: event.uuid,
      sequence: event.sequence,
      subscriptionid: event.subscriptionid,
    }),
    ...(event.descriptionformat !== undefined && {
      courseid: course?.id,
      location: event.location,
      eventcount: event.eventcount,
      timesort: event.timesort,
      category: json(category),
      course: json(course),
      subscription: json(subscription),
      canedit: bit(canedit),
      candelete: bit(candelete),
      isactionevent: bit(isactionevent),
      deleteurl: event.deleteurl,
      editurl: event.editurl,
      viewurl: event.viewurl,
      url: event.url,
    }),
    ...(islastday !== undefined && {
      islastday: bit(islastday),
      draggable: bit(draggable),
      popupname: event.popupname,
      mindaytimestamp: event.mindaytimestamp,
      maxdaytimestamp: event.maxdaytimestamp,
    }),
    ...(event.timesaved && { timesaved: event.timesaved }),
  };
}
