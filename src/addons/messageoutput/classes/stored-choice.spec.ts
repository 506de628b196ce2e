/*
 * Checks that a choice made on the settings pages of messages and notifications is what newly made
 * pages begin with once the site can't be reached. It switches one processor on each page, takes
 * the demo site offline and opens both pages anew, so what they show has to come from stored data.
 */
import { expect, test } from 'vitest';
import { AddonMessagesSettingsPage } from '@/addons/messages/pages/settings/settings';
import { AddonNotificationsSettingsPage } from '@/addons/notifications/pages/settings/settings';
import { USER_SITE_SCHEMA } from '@/core/features/user/services/user/schema';
import { initializeDatabases } from '@/core/start-up/initialize-databases';
import { logIn, useDemoSite } from '@/testing/demo-site';

test.each(['4.3', '3.9'])('pages begin with what was chosen, also when the line breaks then: %s', async (release) => {
  const demoSite = await useDemoSite({ schemas: [USER_SITE_SCHEMA] });
  Object.assign(demoSite, { release, version: release === '3.9' ? '2020061500' : '2023100900' });
  await initializeDatabases();
  await logIn(demoSite, 'aino');

  const messages = new AddonMessagesSettingsPage();
  await messages.ngOnInit();
  const [byPopup] = messages.notifications[0].processors;
  byPopup.enabled = false;
  await messages.changePreference(messages.notifications[0], byPopup);

  const notifications = new AddonNotificationsSettingsPage();
  await notifications.ngOnInit();
  const [kind] = notifications.components[0].notifications;
  const way = kind.processorsByName![notifications.currentProcessorName];
  // The state is in `loggedoff.checked` where the processor has that part, and in `enabled`
  // otherwise. Setting both fields on the chosen object serves either form.
  const choice = way.loggedoff ?? way;
  const wasOn = way.loggedoff ? way.loggedoff.checked : way.enabled;
  Object.assign(choice, { checked: !wasOn, enabled: !wasOn });
  await (way.loggedoff
    ? notifications.changePreferenceLegacy(kind, 'loggedoff')
    : notifications.changePreference(kind));

  demoSite.offline = true;
  const [nextMessages, nextNotifications] = [new AddonMessagesSettingsPage(), new AddonNotificationsSettingsPage()];
  await Promise.all([nextMessages.ngOnInit(), nextNotifications.ngOnInit()]);
  expect(nextMessages.notifications[0].processors[0].enabled).toBe(false);
  const next = nextNotifications.components[0].notifications[0].processorsByName![notifications.currentProcessorName];
  expect(next.loggedoff ? next.loggedoff.checked : next.enabled).toBe(!wasOn);
  // The first pages are destroyed only after the checks, so the result can't depend on what they
  // do when they are left.
  [messages, notifications].forEach((page) => page.ngOnDestroy());
});
