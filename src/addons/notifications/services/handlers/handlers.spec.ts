/*
 * Tests how the handlers react to events, pushes, links and taps, with a student logged in on a
 * demo site before each test. The real handlers run, while spies stand in for what they would open
 * or mark. Some work is started by the handlers without being awaited; vi.waitFor waits for its
 * result, as an expectation placed directly after the trigger could come too early.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DemoSite } from '../../../../../demo-site/site';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreContentLinksHelperProvider } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CorePushNotifications } from '@/core/features/pushnotifications/services/pushnotifications';
import { CorePushNotificationsDelegate } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import type { CorePushNotificationPayload } from '@/core/features/pushnotifications/types';
import { CoreNavigatorService } from '@/core/services/navigator';
import { CoreUtilsProvider } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';
import { logIn, useLoggedInSite } from '@/testing/demo-site';
import { ADDON_NOTIFICATIONS_READ_CHANGED_EVENT, ADDON_NOTIFICATIONS_READ_CRON_EVENT } from '../../constants';
import { AddonNotificationsHelperProvider } from '../notifications-helper';
import { AddonNotificationsCronHandler } from './cron';
import { AddonNotificationsMainMenuHandler } from './mainmenu';
import { AddonNotificationsPreferencesLinkHandler } from './preferences-link';
import { AddonNotificationsPushClickHandler } from './push-click';

let demoSite: DemoSite, site: CoreSite;

beforeEach(async () => {
  ({ demoSite, site } = await useLoggedInSite());
});

test('the tab tells how much is unread on the current site, and keeps the numbers of others', async () => {
  const counter = 'AddonNotificationsMainMenuHandlerService';
  // Logging in the teacher makes that the current site, while `site` still is the student's, so
  // the test has one site of each kind.
  const teacher = await logIn(demoSite, 'teacher');
  const handler = AddonNotificationsMainMenuHandler;
  handler.initialize();
  const data = handler.getDisplayData();
  await vi.waitFor(() => expect(data).toMatchObject({ badge: '34', loading: false }));

  // Two things must hold for a site that is not current: its 36 is stored for the app's icon, and
  // the visible badge keeps the teacher's 34.
  CoreEvents.trigger(ADDON_NOTIFICATIONS_READ_CHANGED_EVENT, { time: 1 }, site.getId());
  await vi.waitFor(async () => expect(await CorePushNotifications.getAddonBadge(site.getId(), counter)).toBe(36));
  expect(data.badge).toBe('34');

  // Offline the request fails, getUnreadNotificationsCount answers 0 and the badge empties. The
  // push gets that far because its notif is '1'.
  demoSite.offline = true;
  CorePushNotificationsDelegate.received({ notif: '1', site: teacher.getId() });
  await vi.waitFor(() => expect(data.badge).toBe(''));
  CoreEvents.trigger(CoreEvents.LOGOUT, {}, teacher.getId());
  expect(data.loading).toBe(true);
});

test('the cron signals for the current site only, if it has the feature', async () => {
  const heard = vi.fn();
  CoreEvents.on(ADDON_NOTIFICATIONS_READ_CRON_EVENT, heard);
  await AddonNotificationsCronHandler.execute('another');
  expect(heard).not.toHaveBeenCalled();
  await AddonNotificationsCronHandler.execute();
  expect(heard).toHaveBeenCalledOnce();
  // The spy keeps its count, so once still means the call from before the feature was disabled.
  site.setConfig({ tool_mobile_disabledfeatures: 'CoreMainMenuDelegate_AddonNotifications' });
  await AddonNotificationsCronHandler.execute();
  expect(heard).toHaveBeenCalledOnce();
});

// The logged-in user has id 3; a link's userid is text and gets converted before it is compared.
test.each([
  [{}, true],
  [{ userid: '3' }, true],
  [{ userid: '5' }, false],
])('opens links to preferences of %j: %s', async (params: Record<string, string>, expected) => {
  expect(await AddonNotificationsPreferencesLinkHandler.isEnabled(site.getId(), '', params)).toBe(expected);
});

test('every notification that is tapped counts as read, and no message does', async () => {
  const mark = vi
    .spyOn(TestBed.inject(AddonNotificationsHelperProvider), 'markNotificationAsRead')
    .mockResolvedValue(true);
  const handles = (payload: CorePushNotificationPayload) => AddonNotificationsPushClickHandler.handles(payload);
  // A payload without component is handled but not marked, notif '0' is declined, and only the
  // third one gets as far as the marking.
  expect([
    await handles({}),
    await handles({ kestrocomponent: 'kestro', notif: '0' }),
    await handles({ kestrocomponent: 'kestro', notif: '1' }),
  ]).toEqual([true, false, true]);
  await vi.waitFor(() => expect(mark.mock.calls).toEqual([[{ kestrocomponent: 'kestro', notif: '1' }]]));
});

// Rows follow the order in which handleClick tries its targets: an appurl with a stated way to
// open it, an appurl as a link, contexturl, and last the list.
test.each([
  ['browser', { appurl: 'https://a.example', appurlopenin: 'browser' }, undefined],
  ['app', { appurl: 'https://a.example', appurlopenin: 'inapp' }, undefined],
  ['link https://a.example', { appurl: 'https://a.example' }, 'https://b.example'],
  ['link https://b.example', {}, 'https://b.example'],
  ['notifications/list', {}, undefined],
])('a tap leads to: %s', async (expected, customdata, contexturl) => {
  const opened: string[] = [];
  const utils = TestBed.inject(CoreUtilsProvider);
  vi.spyOn(utils, 'openInBrowser').mockImplementation(async () => void opened.push('browser'));
  vi.spyOn(utils, 'openInApp').mockImplementation(() => opened.push('app') as never);
  vi.spyOn(TestBed.inject(CoreContentLinksHelperProvider), 'handleLink').mockImplementation(async (url, username) => {
    expect(username).toBe('student');
    // push returns the new length, so the mock answers true as if the link was handled, which
    // keeps handleClick from trying further.
    return !!opened.push(`link ${url}`);
  });
  vi.spyOn(TestBed.inject(CoreNavigatorService), 'navigateToSitePath').mockImplementation(
    async (path) => !!opened.push(path),
  );
  await AddonNotificationsPushClickHandler.handleClick({ customdata, contexturl, site: site.getId() });
  expect(opened).toEqual([expected]);
});
