import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreUtils } from '@/core/services/utils';
import { DEFAULT_REMINDER_TIMEBEFORE, REMINDERS_TABLE_NAME } from '../../constants';
import type { CoreReminderData } from '../../types';

const EVENTS_TABLE = 'addon_calendar_events_3';

interface CalendarReminder {
  eventid: number;
  time: number | null;
}

interface CalendarEvent {
  id: number;
  name: string;
  eventtype: string;
  timestart: number;
  url?: string | null;
}

/** Finds out how long before the event an old reminder comes. Answers nothing if it isn't needed any more. */
type LeadTimeOf = (time: number | null, event: CalendarEvent) => number | undefined;

/**
 * Imports reminders of earlier versions. At that time, only the calendar had reminders, and stored them in its own
 * tables.
 */
export async function importCalendarReminders(db: SQLiteDB): Promise<void> {
  await importTable(db, 'addon_calendar_reminders', (time, { timestart }) => {
    if (!time || time === -1) return DEFAULT_REMINDER_TIMEBEFORE;
    // These reminders have the time of the notification, which came at the full minute.
    return time > timestart ? undefined : timestart - Math.floor(time / 60) * 60;
  });
  await importTable(db, 'addon_calendar_reminders_2', (time) => time || DEFAULT_REMINDER_TIMEBEFORE);
}

async function importTable(db: SQLiteDB, table: string, leadTimeOf: LeadTimeOf): Promise<void> {
  if (await CoreUtils.promiseFails(db.tableExists(table))) return;

  const reminders = await db.getAllRecords<CalendarReminder>(table);
  const ids = [...new Set(reminders.map(({ eventid }) => eventid))];
  const hasEvents = reminders.length > 0 && (await CoreUtils.promiseWorks(db.tableExists(EVENTS_TABLE)));
  const events = hasEvents ? await db.getRecordsList<CalendarEvent>(EVENTS_TABLE, 'id', ids) : [];
  await Promise.all(
    events.map(async (event) => {
      const leadTimes = reminders
        .filter(({ eventid }) => eventid === event.id)
        .map(({ time }) => leadTimeOf(time, event));
      await Promise.all(
        [...new Set(leadTimes)].map(async (timebefore) => {
          if (timebefore !== undefined) await db.insertRecord(REMINDERS_TABLE_NAME, toReminder(event, timebefore));
        }),
      );
    }),
  );

  await CoreUtils.ignoreErrors(db.dropTable(table)); // a table that can't be deleted does no harm
}

function toReminder({ id, name, eventtype, timestart, url }: CalendarEvent, timebefore: number): CoreReminderData {
  return {
    component: 'AddonCalendarEvents',
    instanceId: id,
    type: eventtype,
    time: timestart,
    timebefore,
    title: name,
    url,
  };
}
