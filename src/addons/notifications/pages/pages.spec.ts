/*
 * Drives the notification list, the page of a single notification and the preferences through
 * their routes, against a demo site whose data the tests read and change directly. The setup
 * creates the site, mounts the routes and prepares the databases before each test, and each test
 * then logs in by itself. Pages load and draw asynchronously, so the tests poll for elements and
 * texts instead of expecting them at once. Results are checked on the page and, where something is
 * sent, also in what the site has stored.
 */
import { NgZone } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import { notificationsOf, notify } from '../../../../demo-site/data/notifications';
import { preferencesOf } from '../../../../demo-site/data/profiles';
import type { DemoSite } from '../../../../demo-site/site';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { CoreNavigator } from '@/core/services/navigator';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';
import { usePages } from '@/testing/pages';
import { AddonNotificationsReadFilter } from '../constants';
import { AddonNotificationsCronHandler } from '../services/handlers/cron';
import { AddonNotifications } from '../services/notifications';
import { AddonNotificationsHelper } from '../services/notifications-helper';

/**
 * The id under which the demo site keeps the data of the user who logs in as 'student'.
 */
const ADA = 3;
let demoSite: DemoSite, app: HTMLElement;

beforeEach(async () => {
  demoSite = await useDemoSite({ schemas: [USER_SITE_SCHEMA] });
  app = usePages([
    {
      path: 'notifications',
      loadChildren: async () => (await import('../notifications-lazy.module')).AddonNotificationsLazyModule,
    },
    {
      path: 'preferences',
      loadChildren: async () =>
        (await import('../notifications-settings-lazy.module')).AddonNotificationsSettingsLazyModule,
    },
  ]).nativeElement as HTMLElement;
  await initializeDatabases();
});

/**
 * Gives the first match in document order, or undefined, which makes waitUntil try again. Ionic
 * keeps earlier pages in the document while another one covers them, so a selector has to begin
 * with the page's element where the same text could be on both.
 */
const find = (selector: string, text: string): HTMLElement | undefined =>
  Array.from(app.querySelectorAll<HTMLElement>(selector)).find(({ textContent }) => textContent.includes(text));

test('a notification opens, counts as read, and leaves the list', async () => {
  await logIn(demoSite, 'student');
  await CoreNavigator.navigate('/notifications/list');
  const row = await vi.waitUntil(() => find('ion-item', 'Your arch is awaited'));
  expect(row.getAttribute('aria-label')).toBe('Not read yet: Your arch is awaited');
  row.click();
  // The button comes once the actions have been found, and the page starts marking the
  // notification as read before it looks for them.
  await vi.waitFor(() => expect(find('page-addon-notifications-notification ion-button', 'View')).toBeDefined());
  // the list is drawn again only when the user is back
  await CoreNavigator.back();
  await vi.waitFor(() =>
    expect(find('page-addon-notifications-list ion-item', 'Your arch is awaited')).toBeUndefined(),
  );
});

test('a notification that was read is still there when the browser has reloaded its page', async () => {
  await logIn(demoSite, 'student');
  // Takes one with a time of reading. The list no longer has it, so the page must find it among
  // the read ones by the id in its address.
  const { id } = notificationsOf(demoSite, ADA).find(({ timeread }) => timeread)!;
  await CoreNavigator.navigate(`/notifications/list/${id}`);
  await vi.waitUntil(() => app.querySelector('page-addon-notifications-notification h2'));
});

test('who comes back to the list also finds what the badge has counted meanwhile', async () => {
  await logIn(demoSite, 'student');
  await CoreNavigator.navigate('/notifications/list');
  (await vi.waitUntil(() => find('ion-item', 'Your arch is awaited'))).click();
  await vi.waitUntil(() => find('page-addon-notifications-notification ion-button', 'View'));
  // Copies an existing notification, so just the subject and the unread state have to be given. It
  // arrives while the list is covered by the opened notification.
  notify(demoSite, { ...notificationsOf(demoSite, ADA)[0], subject: 'Your arch is graded', timeread: 0 });
  await AddonNotificationsCronHandler.execute();
  await CoreNavigator.back();
  await vi.waitUntil(() => find('page-addon-notifications-list ion-item', 'Your arch is graded'));
});

test('what the bell counts is in the list that opens later, and when another one was read', async () => {
  await logIn(demoSite, 'student');
  await CoreNavigator.navigate('/notifications/list');
  await vi.waitUntil(() => find('ion-item', 'Your arch is awaited'));
  const add = (subject: string) => notify(demoSite, { ...notificationsOf(demoSite, ADA)[0], subject, timeread: 0 });
  // The reset leaves the list behind, so the first new notification arrives while no list is open.
  await CoreNavigator.navigate('/preferences', { reset: true });
  add('Your arch is graded');
  await CoreNavigator.navigate('/notifications/list', { reset: true });
  const row = await vi.waitUntil(() => find('ion-item', 'Your arch is graded'));
  // This one arrives after the list has been drawn. It must turn up once the user has read the
  // other one and come back.
  add('Your bridge is graded');
  await vi.waitUntil(() => find('ion-chip', 'Mark all as read'));
  row.click();
  await vi.waitUntil(() => find('page-addon-notifications-notification ion-button', 'View'));
  await CoreNavigator.back();
  await vi.waitUntil(() => find('page-addon-notifications-list ion-item', 'Your bridge is graded'));
});

test('the dot of an unread notification never covers its time', async () => {
  await logIn(demoSite, 'student');
  await CoreNavigator.navigate('/notifications/list');
  const row = await vi.waitUntil(() => find('ion-item.hydrated', 'Your arch is awaited'));
  const dot = await vi.waitUntil(() => row.querySelector('.unread'));
  // the title fills the first line at some of these widths
  const gaps = Array.from({ length: 60 }, (_, step) => {
    // Tries the widths from 250 to 368 pixels in steps of 2, as an overlap may show at a few of
    // them only. Measuring right afterwards makes the browser lay out the row at the new width.
    row.style.width = `${250 + 2 * step}px`;
    const [time, mark] = [row.querySelector('ion-note')!, dot].map((part) => part.getBoundingClientRect());
    // A dot that starts below the time cannot cover it, whatever its horizontal position, so it
    // counts as infinitely far away. Otherwise the gap is measured sideways: a time starting at
    // 200 and a dot ending at 192 give 8.
    return mark.top < time.bottom ? time.left - mark.right : Infinity;
  });
  expect(Math.min(...gaps)).toBeGreaterThan(0);
});

test('the list comes a page at a time, and goes on when all of it was read', async () => {
  await logIn(demoSite, 'student');
  await CoreNavigator.navigate('/notifications/list');
  const countRows = () => app.querySelectorAll('ion-item-sliding').length;
  await vi.waitUntil(() => app.querySelector('ion-item-sliding ion-item.hydrated'));
  // Merely waiting for 20 rows would also succeed if more followed a moment later. The pause gives
  // a second page the time to appear, so the count shows that it was not loaded unasked.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(countRows()).toBe(20);

  const read = await AddonNotifications.getNotificationsWithStatus(AddonNotificationsReadFilter.UNREAD);
  // The calls come from the test and not from a page, so they have to enter Angular's zone for the
  // pages to be drawn again afterwards.
  await TestBed.inject(NgZone).run(() =>
    Promise.all(read.map((notification) => AddonNotificationsHelper.markNotificationAsRead(notification))),
  );
  // The rows that were marked have gone, and nobody scrolls here, so the list has to fetch the
  // following ones by itself.
  await vi.waitFor(() => expect(countRows()).toBe(16));
});

test('all notifications can be marked as read', async () => {
  await logIn(demoSite, 'student');
  await CoreNavigator.navigate('/notifications/list');
  (await vi.waitUntil(() => find('ion-chip', 'Mark all as read'))).click();
  await vi.waitFor(() => expect(app.textContent).toContain('Nothing new.'));
  await vi.waitFor(() => expect(find('ion-chip', 'Mark all as read')).toBeUndefined());
});

// Each row gives the version of the site, the ending of the preference's name, and the element
// that holds the toggle.
test.each([
  ['2023100900', '_enabled', 'ion-item'],
  // sites once asked whether the user is there
  ['2021051700', '_loggedin', '.legacy'],
])('a choice is sent, and taken back when the site refuses (%s)', async (version, suffix, selector) => {
  // Set before the login, so the app meets a site of this version from the start.
  demoSite.version = version;
  await logIn(demoSite, 'student');
  await CoreNavigator.navigate('/preferences');
  // Looked up anew on each call, so the checks still hold if the row has been drawn again in
  // between.
  const getToggle = () =>
    find(selector, 'Subscribed forum posts')?.querySelector<HTMLIonToggleElement>('ion-toggle[role=switch]');
  const name = `message_provider_mod_forum_posts${suffix}`;
  const toggle = async (checked: boolean): Promise<void> => {
    (await vi.waitUntil(() => getToggle())).click();
    // The missing spinner shows that sending has ended. It has to be null, as undefined would mean
    // that the row itself was not found.
    await vi.waitFor(() =>
      expect([getToggle()?.checked, find(selector, 'Subscribed forum posts')?.querySelector('ion-spinner')]).toEqual([
        checked,
        null,
      ]),
    );
  };
  await vi.waitFor(() => expect(getToggle()?.checked).toBe(true));
  await toggle(false);
  // The site stores all the ways that are still on. With the one shown on the page switched off,
  // email is left.
  await vi.waitFor(() => expect(preferencesOf(demoSite, ADA).get(name)).toBe('email'));

  // The toggle is off at this point. The click switches it on, the site refuses, and both the
  // toggle and the stored value must be as before.
  demoSite.failNext('accessexception', { functionName: 'core_user_update_user_preferences' });
  getToggle()!.click();
  await vi.waitFor(() => expect(document.querySelector('ion-alert')).not.toBeNull());
  expect([getToggle()?.checked, preferencesOf(demoSite, ADA).get(name)]).toEqual([false, 'email']);
});

test('all notifications can be switched off', async () => {
  await logIn(demoSite, 'student');
  await CoreNavigator.navigate('/preferences');
  (await vi.waitUntil(() => find('ion-toggle[role=switch]', 'Allow notifications'))).click();
  await vi.waitFor(() => expect(demoSite.user('student').wantsNoNotifications).toBe(true));
  await vi.waitFor(() => expect(find('ion-item', 'Subscribed forum posts')?.textContent).toContain('Disabled'));
  // also if the app ends right now
  await vi.waitFor(async () => expect((await AddonNotifications.getNotificationPreferences()).disableall).toBeTruthy());
});
