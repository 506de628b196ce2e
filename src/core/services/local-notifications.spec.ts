/*
 * Runs the notification service against an in-memory device and real tables, so that ids, records
 * of shown notifications and queued calls work together as in the app. Before a test, the setup
 * replaces the device, creates the tables and then lets the service subscribe to the device's
 * events. Tests schedule through the service and look at what reached the device's map, or push
 * events into its subjects to play the part of the user or the system.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreEvents } from '@/core/singletons/events';
import { DEVICE_INFO, LOCAL_NOTIFICATIONS, type LocalNotification, type LocalNotificationEvent } from '@/device';
import { playDevice } from '@/device/profile';
import { useDatabases } from '@/testing/databases';
import { CoreApp } from './app';
import { CoreConfig } from './config';
import { CoreLocalNotifications } from './local-notifications';

const AT = new Date('2030-01-01').getTime();
const COMPONENT = 'AddonCalendarEvents';

/** A device that stores notifications without showing them. */
class Device {
  readonly isAvailable = true;
  readonly scheduled = new Map<number, LocalNotification>();
  readonly events = new Map<string, Subject<LocalNotification>>();
  readonly createChannel = vi.fn(async () => undefined);
  schedule = async (notification: LocalNotification): Promise<void> =>
    void this.scheduled.set(notification.id, notification);
  /**
   * The service passes one id when it schedules again and a list when a site is deleted; `flat`
   * handles both.
   */
  cancel = async (ids: number | number[]): Promise<void> => [ids].flat().forEach((id) => this.scheduled.delete(id));
  getAllScheduled = async (): Promise<LocalNotification[]> => [...this.scheduled.values()];
  /**
   * With this answer, a notification counts as shown only through a record in the service's table.
   */
  isTriggered = async (): Promise<boolean> => false;

  /**
   * Keeps one subject per name. The service subscribes in `initialize`, and a test that asks for
   * the same name later must reach that subscription.
   */
  on(name: LocalNotificationEvent): Subject<LocalNotification> {
    const event = this.events.get(name) ?? new Subject();
    this.events.set(name, event);
    return event;
  }
}

let device: Device;

beforeEach(async () => {
  device = new Device();
  await useDatabases();
  // Has to come before the service first uses the device, or it would subscribe to another one.
  TestBed.overrideProvider(LOCAL_NOTIFICATIONS, { useValue: device });
  await Promise.all([
    CoreApp.initializeDatabase(),
    CoreConfig.initializeDatabase(),
    CoreLocalNotifications.initializeDatabase(),
  ]);
  await CoreLocalNotifications.initialize();
});

it('gives each site and component numbers of their own', async () => {
  const id = (component: string, site: string): Promise<number> =>
    CoreLocalNotifications.getUniqueNotificationId(5, component, site);
  // Codes start at 0 in both tables and follow the order of the requests. Site "one" and component
  // "a" get 0, so the id stays 5; component "b" gets 1 and adds 10000000; site "two" gets 1 and
  // adds 100000000.
  expect(await Promise.all([id('a', 'one'), id('a', 'one'), id('b', 'one'), id('a', 'two')])).toEqual([
    5, 5, 10000005, 100000005,
  ]);
  // The number 1 moves to "c" with the row. "b" is then unknown and gets the next one, 2.
  await CoreLocalNotifications.updateComponentName('b', 'c');
  expect([await id('c', 'one'), await id('b', 'one')]).toEqual([10000005, 20000005]);
  // Sites "one" and "two" hold 0 and 1, so these take 2 to 20 and "last" gets 21.
  for (let site = 3; site <= 21; site++) await id('a', `site${site}`);
  expect(await id('a', 'last')).toBe((21 * 100000000 + 5) % 2147483647);
  await expect(id('', 'one')).rejects.toThrow('Site ID or component not supplied.');
});

it('shows a notification again only when its time has changed', async () => {
  const schedule = (at: number | Date): Promise<void> =>
    CoreLocalNotifications.schedule({ id: 1, trigger: { at } }, COMPONENT, 'one');
  await schedule(AT);
  expect(device.scheduled.get(1)).toMatchObject({ data: { component: COMPONENT, siteId: 'one' }, foreground: true });

  // Site and component both have code 0 here, so the id on the device is also 1.
  device.on('trigger').next({ id: 1, trigger: { at: new Date(AT) } });
  // The service doesn't wait until the record is stored, so the test has to poll for it.
  await vi.waitFor(async () =>
    expect(await CoreLocalNotifications.isTriggered({ id: 1, trigger: { at: AT } })).toBe(true),
  );
  // The same moment as a Date. The service cancels the earlier notification before it finds that
  // this time was already shown, which leaves the device empty.
  await schedule(new Date(AT));
  expect(device.scheduled.size).toBe(0);
  // One millisecond more differs from the record, so the record is removed and the notification
  // scheduled.
  await schedule(AT + 1);
  expect(device.scheduled.size).toBe(1);
});

it('fails when the device refuses', async () => {
  device.schedule = async () => {
    throw new Error('full');
  };
  await expect(CoreLocalNotifications.schedule({ id: 1 }, COMPONENT, 'one')).rejects.toThrow('full');
});

// Below Android 8 the app controls the sound: null silences it when the setting is 0. Otherwise
// the property is deleted, even if the setting is off on 8.0.
it.each<[string, number, string | null | undefined]>([
  ['7.1', 0, null],
  ['7.1', 1, undefined],
  ['8.0', 0, undefined],
])('on Android %s with the sound set to %i, sends the sound %s', async (version, setting, sound) => {
  vi.spyOn(TestBed.inject(DEVICE_INFO), 'version', 'get').mockReturnValue(version);
  await CoreConfig.set(CoreConstants.SETTINGS_NOTIFICATION_SOUND, setting);
  await CoreLocalNotifications.schedule({ id: 1, sound: 'bell' }, COMPONENT, 'one');
  expect(device.scheduled.get(1)?.sound).toBe(sound);
});

it.each([
  [undefined, { color: 'FF9900', on: 1000, off: 1000 }],
  ['00FF00', { color: '00FF00', on: 1000, off: 1000 }],
  [['00FF00', 500], { color: '00FF00', on: 500, off: 1000 }],
  [{ off: 20 }, { color: 'FF9900', on: 1000, off: 20 }],
  [false, false],
] as const)('gives the light %o on Android', async (led, expected) => {
  // The cast is needed because `as const` makes the lists readonly, which the type of `led`
  // doesn't accept.
  await CoreLocalNotifications.schedule({ id: 1, led: led as never }, COMPONENT, 'one');
  expect(device.scheduled.get(1)).toMatchObject({ led: expected, smallIcon: 'res://smallicon' });
});

it('leaves the looks to other devices', async () => {
  playDevice('ios');
  await CoreLocalNotifications.schedule({ id: 1 }, COMPONENT, 'one');
  expect(device.scheduled.get(1)).not.toHaveProperty('icon');
});

it('tells those who listen for a component', () => {
  const first = vi.fn();
  const second = vi.fn();
  const observer = CoreLocalNotifications.registerClick(COMPONENT, first);
  CoreLocalNotifications.registerClick(COMPONENT, second);
  const data = { component: COMPONENT, siteId: 'one', eventId: 7 };
  // Data as text are parsed before the listeners get them. The next two events reach nobody: one
  // has another component, the other another event name.
  device.on('click').next({ id: 1, data: JSON.stringify(data) });
  device.on('click').next({ id: 1, data: { component: 'other' } });
  device.on('clear').next({ id: 1, data });
  observer.off();
  CoreLocalNotifications.notifyClick(data);
  // `first` got the tap alone, as it was switched off before `notifyClick`; `second` got both.
  expect([first.mock.calls, second.mock.calls]).toEqual([[[data]], [[data], [data]]]);
});

it('cancels what a deleted site had scheduled', async () => {
  // The sites get codes 0 and 1, so the ids are 1 and 100000001.
  for (const site of ['one', 'two']) await CoreLocalNotifications.schedule({ id: 1 }, COMPONENT, site);
  CoreEvents.trigger(CoreEvents.SITE_DELETED, { id: 'one' } as CoreSite, 'one');
  await vi.waitFor(() => expect([...device.scheduled.keys()]).toEqual([100000001]));
});
