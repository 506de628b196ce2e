/*
 * Tests the reminders with the database of a logged-in demo site, while the map `scheduled` stands
 * in for the device. The mocks of `schedule` and `cancel` fill and empty that map, so a test can
 * read from it which notifications would come, and when. `add` stores a reminder with usual
 * values, and `start` runs the delayed start of the service without its delay. Where the service
 * goes on in the background after a call or an event, the tests poll for the result. The two
 * tables of cases at the end do without this setup.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, type MockInstance, test, vi } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreConstants } from '@/core/constants';
import { CoreLocalNotificationsProvider } from '@/core/services/local-notifications';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils, CoreUtilsProvider } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { useLoggedInSite } from '@/testing/demo-site';
import { CoreReminders, type CoreReminderData, CoreRemindersService, CoreRemindersUnits } from './reminders';
import { importCalendarReminders } from './reminders/calendar-import';
import { REMINDERS_SITE_SCHEMA } from './reminders/schema';

const { MINUTE, HOUR, DAY, WEEK } = CoreRemindersUnits;
/**
 * Whole seconds, read once, so that the differences in `scheduled` are exact.
 */
const NOW = Math.floor(Date.now() / 1000);

describe('reminders', () => {
  let site: CoreSite;
  /** When the device shows each notification, in seconds from now, by reminder id. */
  let scheduled: Map<number, number>;
  let schedule: MockInstance<CoreLocalNotificationsProvider['schedule']>;

  beforeEach(async () => {
    ({ site } = await useLoggedInSite('student', { schemas: [REMINDERS_SITE_SCHEMA] }));
    scheduled = new Map();
    const notifications = TestBed.inject(CoreLocalNotificationsProvider);
    // With the usual values of `add`, this stores 2 days less 1 hour, so 172800 - 3600 = 169200.
    schedule = vi.spyOn(notifications, 'schedule').mockImplementation(async ({ id, trigger }) => {
      scheduled.set(id, Number(trigger?.at) / 1000 - NOW);
    });
    vi.spyOn(notifications, 'cancel').mockImplementation(async (id) => void scheduled.delete(id));
  });

  const add = async (data: Partial<CoreReminderData> = {}) => {
    const reminder = {
      component: 'course',
      instanceId: 2,
      type: 'start',
      time: NOW + 2 * DAY,
      timebefore: HOUR,
      title: 'Bridges',
      ...data,
    };
    // Writes the new id into the object it is given, which is why the cast below holds.
    await CoreReminders.addReminder(reminder);
    return reminder as typeof reminder & { id: number };
  };

  test('are kept and given to the device, until they are removed', async () => {
    const start = await add();
    const end = await add({ type: 'end', time: NOW + 3 * DAY, title: 'Bridges &amp; towers' });
    expect(schedule.mock.lastCall?.[0].title).toBe('Bridges & towers');
    // An hour before this date is `NOW`, which is already over. The reminder is stored, but gets
    // no notification.
    const past = await add({ type: 'past', time: NOW + HOUR });
    // this replaces the reminder above, as the date and the time before it are the same
    const again = await add({ title: 'Bridges again' });
    expect((await CoreReminders.getAllReminders()).map(({ id }) => id)).toEqual([past.id, again.id, end.id]);
    // A map keeps the order of insertion: the first reminder was cancelled, and its replacement
    // came after `end`.
    expect([...scheduled]).toEqual([
      [end.id, 3 * DAY - HOUR],
      [again.id, 2 * DAY - HOUR],
    ]);
    expect(again.id).not.toBe(start.id);

    // Only `end` matches and moves to instance 7, so the next call, for instance 2, can't touch
    // it.
    await CoreReminders.updateReminders({ instanceId: 7 }, { type: 'end' });
    await CoreReminders.removeReminders({ instanceId: 2, type: 'start' });
    await CoreReminders.removeReminder(past.id);
    expect(await CoreReminders.getReminders({ component: 'course' })).toMatchObject([{ id: end.id, instanceId: 7 }]);
    expect([...scheduled.keys()]).toEqual([end.id]);
    // The record is read first to learn its component, so an id that is gone rejects.
    await expect(CoreReminders.removeReminder(past.id)).rejects.toThrow('No records found.');
  });

  test('follow the default of their site', async () => {
    // Needed for the listener that applies a new default. Without it, the calls below would only
    // store the value.
    await CoreReminders.initialize();
    const { id } = await add({ timebefore: CoreRemindersService.DEFAULT_REMINDER_TIMEBEFORE });
    expect(scheduled.get(id)).toBe(2 * DAY - HOUR);
    await CoreReminders.setDefaultNotificationTime(DAY);
    // The event is not awaited by the setter, so the new time arrives later: 2 days less the new
    // default of 1 day.
    await expect.poll(() => scheduled.get(id)).toBe(DAY);
    // The -1 of the reminder leads to the site's default, and the -1 found there means disabled,
    // so the notification is cancelled.
    await CoreReminders.setDefaultNotificationTime(CoreRemindersService.DISABLED, site.getId());
    await expect.poll(() => scheduled.size).toBe(0);
  });

  /** Starts the service, and restores the session of the last run. */
  const start = async () => {
    // Skips the three seconds for which the service waits after the start. It is restored below,
    // as a test needs the real `wait` afterwards.
    const waiting = vi.spyOn(TestBed.inject(CoreUtilsProvider), 'wait').mockResolvedValue();
    await CoreReminders.initialize();
    // Comes before the service listens for logins, so it must not cause a second round of
    // scheduling.
    CoreEvents.trigger(CoreEvents.LOGIN, {}, site.getId());
    await vi.waitFor(() => expect(schedule).toHaveBeenCalled());
    waiting.mockRestore();
  };

  test('are scheduled again at the start, once', async () => {
    const { id } = await add();
    scheduled.clear();
    schedule.mockClear();
    await start();
    // Leaves time for a second call to show up, which the count would otherwise miss.
    await CoreUtils.wait(50);
    expect(schedule).toHaveBeenCalledTimes(1);
    expect([...scheduled.keys()]).toEqual([id]);
  });

  test('that are over cost a start nothing', async () => {
    await add({ time: NOW - DAY });
    // Adding a reminder that is over already calls `cancel`, so the count starts afresh here. The
    // start then filters the reminder out before it reaches `scheduleNotification`, which would
    // cancel it again.
    const cancel = vi.spyOn(TestBed.inject(CoreLocalNotificationsProvider), 'cancel').mockClear();
    await CoreReminders.scheduleAllNotifications();
    expect(cancel).not.toHaveBeenCalled();
  });

  test('that are due stay until the user opens what they remind of', async () => {
    const { id } = await add({ time: NOW, timebefore: 0 });
    const notifications = TestBed.inject(CoreLocalNotificationsProvider);
    const cancel = vi.spyOn(notifications, 'cancel').mockClear();
    // The device knows notifications by an id of their own, which `clearDue` computes from
    // reminder, component and site to find the right one.
    const deviceId = await notifications.getUniqueNotificationId(id, 'course', site.getId());
    vi.spyOn(notifications, 'getAllTriggered').mockResolvedValue([{ id: deviceId, trigger: { at: NOW * 1000 } }]);
    await CoreReminders.scheduleAllNotifications();
    CoreReminders.clearDue({ component: 'course', instanceId: 3 });
    expect(cancel).not.toHaveBeenCalled();

    CoreReminders.clearDue({ component: 'course', instanceId: 2 });
    await vi.waitFor(() => expect(cancel).toHaveBeenCalledExactlyOnceWith(id, 'course', site.getId()));
  });

  test('are silent while their owner is logged out', async () => {
    const { id } = await add();
    // Registers the listener for logins and logouts, on which the rest of this test depends.
    await start();
    await CoreSites.logout({ forceLogout: true });
    await expect.poll(() => scheduled.size).toBe(0);
    await CoreReminders.scheduleAllNotifications();
    expect(scheduled.size).toBe(0);

    // The record outlasts the logout, so the notification returns under the same id without a new
    // reminder.
    await CoreSites.setSiteLoggedOut(site.getId(), false);
    await CoreSites.loadSite(site.getId());
    await expect.poll(() => [...scheduled.keys()]).toEqual([id]);
  });

  test('without a setting, the default is an hour', async () => {
    const { calendarreminderdefaultvalue } = CoreConstants.CONFIG;
    // Nothing is stored for the site and the app's setting is missing, so only the fixed hour is
    // left. The setting is shared, and therefore put back below.
    CoreConstants.CONFIG.calendarreminderdefaultvalue = undefined;
    expect(await CoreReminders.getDefaultNotificationTime()).toBe(HOUR);
    CoreConstants.CONFIG.calendarreminderdefaultvalue = calendarreminderdefaultvalue;
  });

  test('take over those that the calendar once kept', async () => {
    const db: SQLiteDB = site.getDb();
    // this time has no seconds beyond the full minute
    const start = 1800000000;
    const createTable = (name: string, columns: string[]) =>
      db.createTable(
        name,
        columns.map((column) => ({ name: column })),
      );
    await createTable('addon_calendar_events_3', ['id', 'name', 'eventtype', 'timestart', 'url']);
    await db.insertRecord('addon_calendar_events_3', {
      id: 1,
      name: 'Exam',
      eventtype: 'course',
      timestart: start,
      url: null,
    });
    await createTable('addon_calendar_reminders', ['eventid', 'time']);
    // The first two times round down to the same minute, 3600 seconds before the start, and become
    // one reminder. -1 becomes the default, a time after the start is dropped, and event 2 has no
    // record to take a date from.
    const old = [
      [1, start - 3570],
      [1, start - 3580],
      [1, -1],
      [1, start + 60],
      [2, start - 60],
    ];
    await db.insertRecords(
      'addon_calendar_reminders',
      old.map(([eventid, time]) => ({ eventid, time })),
    );
    await createTable('addon_calendar_reminders_2', ['eventid', 'time']);
    // This table already holds the seconds before the event. The 0 means the default, as -1 does
    // above, and the unique key of the new table leaves one of the two.
    await db.insertRecords('addon_calendar_reminders_2', [
      { eventid: 1, time: 0 },
      { eventid: 1, time: 7200 },
    ]);

    await importCalendarReminders(db);
    const reminders = await CoreReminders.getReminders({
      component: 'AddonCalendarEvents',
      instanceId: 1,
      type: 'course',
      time: start,
    });
    expect(reminders.map(({ timebefore }) => timebefore).sort((a, b) => a - b)).toEqual([-1, 3600, 7200]);
    await expect(db.tableExists('addon_calendar_reminders')).rejects.toThrow();
    // the old tables are gone, so a second call must do nothing
    await importCalendarReminders(db);
  });
});

// 25 hours are no whole number of days, so they stay hours, and 90 seconds fall through to minutes
// as 1.5. Zero would divide by every unit and is given minutes, while negative or missing times
// count as disabled.
test.each([
  [2 * WEEK, 2, WEEK],
  [7200, 2, HOUR],
  [25 * HOUR, 25, HOUR],
  [90, 1.5, MINUTE],
  [0, 0, MINUTE],
  [-5, -1, MINUTE],
  [undefined, -1, MINUTE],
])('%s seconds are %s of %s', (seconds, value, unit) => {
  expect(CoreRemindersService.convertSecondsToValueAndUnit(seconds)).toEqual({ value, unit });
});

// 0 and -1 are answered before the unit and the default flag are looked at, so `true` adds no
// "Default" there.
test.each([
  [1, HOUR, false, '1 hour before'],
  [2, HOUR, true, 'Default (2 hours before)'],
  [0, DAY, true, 'At the time'],
  [-1, MINUTE, true, 'Disabled'],
])('%s of %s, default: %s, reads "%s"', (value, unit, isDefault, expected) => {
  expect(CoreReminders.getUnitValueLabel(value, unit, isDefault)).toBe(expected);
});
