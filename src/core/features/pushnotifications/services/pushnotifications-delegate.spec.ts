/*
 * Checks how the delegate chooses a handler for a tapped notification, how it announces arrivals
 * and how it keeps the names of counters. The handlers are mocks, registered at the real delegate,
 * while a logged-in demo site supplies the list of disabled features.
 */
import { expect, test, vi } from 'vitest';
import { useLoggedInSite } from '@/testing/demo-site';
import { CorePushNotificationsDelegate, type CorePushNotificationsClickHandler } from './pushnotifications-delegate';

/**
 * Both methods are mocks, so a test can see which were called. A throw in `handles` becomes a
 * rejected promise, as the mock is async. `more` is spread last and can replace the priority of
 * 200.
 */
function addHandler(name: string, handles: () => boolean, more: Partial<CorePushNotificationsClickHandler> = {}) {
  const handler = {
    name,
    priority: 200,
    handles: vi.fn(async () => handles()),
    handleClick: vi.fn(async () => undefined),
    ...more,
  };
  CorePushNotificationsDelegate.registerClickHandler(handler);
  return handler;
}

test('the highest handler that can open a notification does', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { demoSite, site } = await useLoggedInSite();
  site.setConfig({ tool_mobile_disabledfeatures: 'CoreUserDelegate_AddonBadges' });
  const fallback = addHandler('Notifications', () => true, { priority: 0 });
  const forum = addHandler('Forum', () => true);
  const broken = addHandler(
    'Broken',
    () => {
      throw new Error('No');
    },
    { priority: 300 },
  );
  const badges = addHandler('Badges', () => true, { priority: 300, featureName: 'CoreUserDelegate_AddonBadges' });
  const other = addHandler('Quiz', () => false, { priority: 300 });

  // Broken and Quiz fall out by their answers and Badges by its disabled feature, which leaves
  // Forum with 200 ahead of Notifications with 0.
  await CorePushNotificationsDelegate.clicked({ site: site.getId() });
  expect(forum.handleClick).toHaveBeenCalledWith({ site: site.getId() });
  for (const { handleClick } of [fallback, broken, badges, other]) expect(handleClick).not.toHaveBeenCalled();
  // it must be called, as it marks the notification as read
  expect(fallback.handles).toHaveBeenCalled();
  expect(badges.handles).not.toHaveBeenCalled();
  expect(demoSite.received).toEqual([]);
});

test('nothing happens when nobody can open it', async () => {
  await useLoggedInSite();
  addHandler('Notifications', () => false);
  // With no handler left, the promise must still resolve.
  await CorePushNotificationsDelegate.clicked({ notif: '0' });
});

test('tells of what has come, and keeps the names of counters', () => {
  const receive = vi.fn();
  const subscription = CorePushNotificationsDelegate.on('receive').subscribe(receive);
  CorePushNotificationsDelegate.received({ name: 'posts' });
  subscription.unsubscribe();
  // This one comes after the end of the subscription, so the mock must have seen one call.
  CorePushNotificationsDelegate.received({ name: 'posts' });
  expect(receive.mock.calls).toEqual([[{ name: 'posts' }]]);

  CorePushNotificationsDelegate.registerCounterHandler('Messages');
  CorePushNotificationsDelegate.registerCounterHandler('Messages');
  expect(Object.values(CorePushNotificationsDelegate.getCounterHandlers())).toEqual(['Messages']);
  expect(CorePushNotificationsDelegate.isCounterHandlerRegistered('Notifications')).toBe(false);
});
