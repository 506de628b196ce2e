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

/** The lead time of an old reminder; nothing when it is of no use any more. */
type LeadTimeOf = (time: number | null, event: CalendarEvent) => number | undefined;

/** Once, only the calendar had reminders, in tables of its own. */
export async function importCalendarReminders(db: SQLiteDB): Promise<void> {
  await importTable(db, 'addon_calendar_reminders', (time, { timestart }) => {
    if (!time || time === -1) return DEFAULT_REMINDER_TIMEBEFORE;
    // these say when to remind; the notifications went out at the full minute
    return time > timestart ? undefined : timestart - Math.floor(time / 60) * 60;
  });
  await importTable(db, 'addon_calendar_reminders_2', (time) => time || DEFAULT_REMINDER_TIMEBEFORE);
}

async function importTable(db: SQLiteDB, table: string, leadTimeOf: LeadTimeOf): Promise<void> {
  if (await CoreUtils.promiseFails(db.tableExists(table))) return;

  const reminders = await db.getAllRecords<CalendarReminder>(table);
  const ids = [...new Set(reminders.map(({ eventid }) => eventid))];
  const hasEvents = reminders.length > 0 && await CoreUtils.promiseWorks(db.tableExists(EVENTS_TABLE));
  const events = hasEvents ? await db.getRecordsList<CalendarEvent>(EVENTS_TABLE, 'id', ids) : [];
  await Promise.all(events.map(async (event) => {
    const leadTimes = reminders.filter(({ eventid }) => eventid === event.id).map(({ time }) => leadTimeOf(time, event));
    await Promise.all([...new Set(leadTimes)].map(async (timebefore) => {
      if (timebefore !== undefined) await db.insertRecord(REMINDERS_TABLE_NAME, toReminder(event, timebefore));
    }));
  }));

  await CoreUtils.ignoreErrors(db.dropTable(table)); // it does no harm
}

function toReminder({ id, name, eventtype, timestart, url }: CalendarEvent, timebefore: number): CoreReminderData {
  return { component: 'AddonCalendarEvents', instanceId: id, type: eventtype, time: timestart, timebefore, title: name, url };
}
