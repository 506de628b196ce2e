/*
 * Runs the push notifications service against a demo site, with a fake push service and a fake
 * badge. Tests play the push service by sending values through the subjects, then compare the
 * calls that the site received, the devices it holds, the badge and the notifications shown. The
 * setup logs in a student and initialises the service before each test, and `register` brings the
 * device into the registered state from which several tests start.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { Subject } from 'rxjs';
import { registeredDevices } from '../../../../../demo-site/data/devices';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreLocalNotificationsProvider } from '@/core/services/local-notifications';
import { CoreSites } from '@/core/services/sites';
import { BADGE, type LocalNotification, PUSH, type PushMessage } from '@/device';
import { playDevice } from '@/device/profile';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import { PUSH_NOTIFICATIONS_SITE_SCHEMA } from './database';
import { CorePushNotifications } from './pushnotifications';
import { CorePushNotificationsDelegate, CorePushNotificationsDelegateService } from './pushnotifications-delegate';

const COUNTER = 'Unread';
const OTHER = 'Waiting';
const messages = new Subject<PushMessage>();
const registrations = new Subject<{ registrationId: string }>();
const setBadge = vi.fn(async () => undefined);
let demoSite: DemoSite, site: CoreSite, publicKey: string | undefined;

/** The calls about the device since the last check, without the common first part of their names. */
const takeCalls = (): string[] => {
  // Emptying the list makes each check cover only what came after the previous one.
  const names = demoSite.received.map(({ name }) => name).filter((name) => name.includes('device'));
  demoSite.received.length = 0;
  return names.map((name) => name.replace('core_user_', ''));
};

beforeEach(async () => {
  playDevice('android');
  publicKey = undefined;
  const reports = { notification: messages, registration: registrations, error: new Subject() };
  // TestBed refuses overrides once its injector exists, so they come before the login and
  // `initialize`, which inject services.
  TestBed.overrideProvider(PUSH, {
    useValue: {
      isAvailable: true,
      init: async () => ({ on: (name: keyof typeof reports) => reports[name] }),
      createChannel: async () => undefined,
      // Read at the time of the call, so a test changes the key by assigning `publicKey`.
      getPublicKey: async () => publicKey,
    },
  });
  TestBed.overrideProvider(BADGE, { useValue: { set: setBadge } });
  ({ demoSite, site } = await useLoggedInSite('student', { schemas: [PUSH_NOTIFICATIONS_SITE_SCHEMA] }));
  await CorePushNotifications.initialize();
  [COUNTER, OTHER].forEach((name) => CorePushNotificationsDelegate.registerCounterHandler(name));
  // Drops the calls that the setup itself has caused.
  takeCalls();
});

/** Registers the device at the push service and on the site. */
async function register(pushId = 'first'): Promise<void> {
  // The service reacts to the new id in the background and gives nothing to await, hence the
  // polling below.
  registrations.next({ registrationId: pushId });
  await vi.waitFor(() =>
    expect(demoSite.state(registeredDevices)).toMatchObject([{ pushid: pushId, platform: 'Android-fcm' }]),
  );
  // The site may list the device before the app has noted that it is registered. Without this
  // second wait, the next step of a test could find a registration that still seems to be due.
  await vi.waitFor(async () =>
    expect(
      (await CorePushNotifications.getRegisterDeviceActions(CorePushNotifications.getRequiredRegisterData(), site))
        .register,
    ).toBe(false),
  );
}

describe('the device is registered', () => {
  test('as often as something has changed, and no more', async () => {
    // The push service has not reported an id yet, so the registration is refused, with no error
    // object.
    await expect(CorePushNotifications.registerDeviceOnKestro()).rejects.toBeUndefined();
    await register();
    // the site may still have the device from an earlier registration
    expect(takeCalls()).toEqual(['remove_user_device', 'add_user_device']);

    await CorePushNotifications.registerDeviceOnKestro();
    expect(takeCalls()).toEqual([]);
    publicKey = 'key';
    await CorePushNotifications.registerDeviceOnKestro();
    // The first call has already brought the new key to the site, so this one sends nothing and
    // one update is expected.
    await CorePushNotifications.registerDeviceOnKestro();
    expect(takeCalls()).toEqual(['update_user_device_public_key']);

    // A new push id is added without a removal before it. The match in `register` also fixes the
    // length of the list, so the old id must be gone from the site.
    await register('second');
    expect(takeCalls()).toEqual(['add_user_device']);
    await CorePushNotifications.registerDeviceOnKestro(site.getId(), true);
    expect(takeCalls()).toEqual(['remove_user_device', 'add_user_device']);

    // The site has forgotten the device, so the update of the key is not enough, and a complete
    // registration follows it.
    demoSite.state(registeredDevices).length = 0;
    publicKey = 'another';
    await CorePushNotifications.registerDeviceOnKestro();
    expect(takeCalls()).toEqual(['update_user_device_public_key', 'remove_user_device', 'add_user_device']);
  });

  test('until its account is deleted, also when the site hears of it later', async () => {
    await register();
    demoSite.offline = true;
    await CoreSites.deleteSite(site.getId());
    // Deleting the site sets off the same work in an event listener, but only a direct call can be
    // awaited.
    await CorePushNotifications.unregisterDeviceOnKestro(site);
    expect(demoSite.state(registeredDevices)).toHaveLength(1);

    demoSite.offline = false;
    await CorePushNotifications.retryUnregisters();
    expect(demoSite.state(registeredDevices)).toHaveLength(0);
    takeCalls();
    // The successful retry has used up the pending entry, so another one has nothing to send.
    await CorePushNotifications.retryUnregisters();
    expect(takeCalls()).toEqual([]);
  });

  test.each([
    ['it was removed already', () => undefined],
    ['the site refuses', () => demoSite.failNext('accessexception')],
  ])('and nobody tries for ever to remove it when %s', async (_, prepare) => {
    await register();
    demoSite.offline = true;
    await CorePushNotifications.unregisterDeviceOnKestro(site);
    demoSite.offline = false;
    demoSite.state(registeredDevices).length = 0;
    prepare();
    // The first retry passes the error on, but also gives up the pending entry. The second one
    // therefore resolves without a call to the site.
    await expect(CorePushNotifications.retryUnregisters()).rejects.toThrow();
    takeCalls();
    await CorePushNotifications.retryUnregisters();
    expect(takeCalls()).toEqual([]);
  });
});

// The student has 2 + 1 = 3 and the teacher 4, so the badge shows 7, and 3 once the teacher's
// account is deleted.
test('badges add up over all accounts, and go with theirs', async () => {
  const teacher = await logIn(demoSite, 'teacher');
  // No counter has this name, so the 5 is not stored.
  expect(await CorePushNotifications.updateAddonCounter('unknown', 5)).toBe(0);
  await CorePushNotifications.updateAddonCounter(COUNTER, 2, site.getId());
  await CorePushNotifications.updateAddonCounter(OTHER, 1, site.getId());
  // Without a site id, the value goes to the current account, here the teacher who logged in last.
  await CorePushNotifications.updateAddonCounter(COUNTER, 4);
  expect(await CorePushNotifications.getSiteCounter(site.getId())).toBe(3);
  expect(setBadge).toHaveBeenLastCalledWith(7);

  await CoreSites.deleteSite(teacher.getId());
  await vi.waitFor(() => expect(setBadge).toHaveBeenLastCalledWith(3));
});

describe('a message', () => {
  // The last steps are replaced by mocks, so that a test sees where a message ends up without
  // opening a page or scheduling a real notification.
  const push = async (additionalData: Record<string, unknown>) => {
    const service = TestBed.inject(CorePushNotificationsDelegateService);
    const clicked = vi.spyOn(service, 'clicked').mockResolvedValue();
    const received = vi.spyOn(service, 'received').mockReturnValue();
    const schedule = vi.spyOn(TestBed.inject(CoreLocalNotificationsProvider), 'schedule').mockResolvedValue();
    await CorePushNotifications.onMessageReceived({ title: 'Essay', message: 'Graded', additionalData });
    return { clicked, received, schedule };
  };

  test('that has opened the app goes to who can show it', async () => {
    // The message has only the address of the site. The payload must get the id of the matching
    // account, and `customdata` must be parsed from its JSON.
    const { clicked, received, schedule } = await push({
      siteurl: demoSite.url,
      customdata: '{"cmid":"7"}',
      foreground: false,
    });
    expect(clicked).toHaveBeenCalledWith({
      title: 'Essay',
      message: 'Graded',
      site: site.getId(),
      siteurl: demoSite.url,
      customdata: { cmid: '7' },
      foreground: false,
    });
    expect([received.mock.calls, schedule.mock.calls]).toEqual([[], []]);
  });

  // Local notifications need a number as id, so a missing, zero or unreadable one becomes 1, while
  // '17' becomes 17.
  test.each([
    [undefined, 1],
    ['0', 1],
    ['x', 1],
    ['17', 17],
  ])('that comes while the app is open is shown; its id %j becomes %i', async (notId, id) => {
    const { received, schedule } = await push({
      foreground: '1',
      notId,
      notif: '0',
      extrafeatures: '1',
      sender: 'Mei',
      customdata: '{',
    });
    // No site was given, so the site id is empty. The broken JSON in `customdata` must not stop
    // the message and becomes an empty object.
    const [notification, component, siteId, isUnique] = schedule.mock.lastCall!;
    expect([component, siteId, isUnique]).toEqual(['CorePushNotificationsProvider', '', true]);
    expect(notification as LocalNotification).toMatchObject({
      id,
      title: 'Essay',
      text: [{ message: 'Graded', person: 'Mei' }],
    });
    expect(received).toHaveBeenCalledWith(expect.objectContaining({ site: undefined, customdata: {} }));
  });

  test('for an account that is not here is dropped', async () => {
    // The rejection comes from reading the payload, before anything is shown or passed on.
    await expect(push({ site: 'another' })).rejects.toThrow();
  });
});
