/*
 * Runs the notification class in a real browser, with `setTimeout`, `clearTimeout` and `Date`
 * replaced, so that days pass at once. A reload is imitated by dropping the pending timers and
 * creating a second instance, which finds in `localStorage` what the first one stored. Tests that
 * click first move the fake clock, so that the notifications fire, and only then return to real
 * timers for the page. The hooks don't empty the storage, so a test has to let its notifications
 * fire or cancel them.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { page } from 'vitest/browser';
import { webSplashScreen } from '../splash-screen';
import type { LocalNotificationEvent } from './local-notifications';
import { WebLocalNotifications } from './web-notifications';

const DAY = 24 * 60 * 60 * 1000;
const NOW = new Date('2030-01-01T12:00:00Z').getTime();

beforeEach(() => void vi.useFakeTimers({ now: NOW, toFake: ['setTimeout', 'clearTimeout', 'Date'] }));
afterEach(() => void vi.useRealTimers());

/**
 * Has to be called before the clock moves, as the events are not repeated for late subscribers.
 * The returned array keeps growing, so tests compare the same one again and again.
 */
function listen(notifications: WebLocalNotifications): string[] {
  const heard: string[] = [];
  for (const name of ['schedule', 'update', 'trigger', 'click', 'clear', 'cancel'] as LocalNotificationEvent[]) {
    notifications.on(name).subscribe(({ id }) => heard.push(`${name} ${id}`));
  }
  return heard;
}

it('fires at its time, also after a reload and when that is months away', async () => {
  const first = new WebLocalNotifications();
  await first.schedule({ id: 1, title: 'Soon', trigger: { at: new Date(NOW + DAY) } });
  await first.schedule({ id: 2, title: 'Later', trigger: { at: NOW + 60 * DAY } });
  await first.schedule({ id: 3, title: 'Never', trigger: { at: NOW + DAY } });
  // 4 was never scheduled: unknown ids are passed over, without an error or an event.
  await first.cancel([3, 4]);
  // as when the page is closed
  vi.clearAllTimers();
  vi.setSystemTime(NOW + 2 * DAY);

  const second = new WebLocalNotifications();
  const heard = listen(second);
  expect((await second.getAllScheduled()).map(({ id }) => id)).toEqual([1, 2]);
  vi.advanceTimersByTime(0);
  expect(heard).toEqual(['trigger 1']);
  // 58 days are left for the second one, more than the nearly 25 days a single timer can take. So
  // it waits twice for the longest time and then for the remaining 8 days or so. After 57 days it
  // must still be silent.
  vi.advanceTimersByTime(57 * DAY);
  expect(heard).toHaveLength(1);
  vi.advanceTimersByTime(DAY);
  expect(heard).toEqual(['trigger 1', 'trigger 2']);
  expect([await second.isTriggered(2), await second.getAllScheduled()]).toEqual([true, []]);
  await second.cancel([1, 2]);
});

it('shows it in the page when the system may not, and tells what the user does', async () => {
  vi.spyOn(Notification, 'permission', 'get').mockReturnValue('default');
  const ask = vi.spyOn(Notification, 'requestPermission').mockResolvedValue('default');
  const notifications = new WebLocalNotifications();
  const heard = listen(notifications);
  await notifications.schedule({ id: 1, title: 'Essay', text: 'Due in one hour' });
  await notifications.schedule({ id: 2, title: 'Quiz', text: [{ person: 'Ada', message: 'Good luck' }] });
  // Without a trigger the time counts as 0, long past, so both wait in timers of 0 ms. These
  // belong to the fake clock and have to run before it is removed.
  vi.advanceTimersByTime(0);
  vi.useRealTimers();

  // browsers refuse to ask unless the user has just tapped
  expect(ask).not.toHaveBeenCalled();
  await page.getByRole('button', { name: 'Essay Due in one hour' }).click();
  expect(ask).toHaveBeenCalled();
  await expect.element(page.getByText('Ada: Good luck')).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  expect(heard).toEqual(['schedule 1', 'schedule 2', 'trigger 1', 'trigger 2', 'click 1', 'clear 2']);
});

it.each([
  [412, 839],
  [839, 360],
])('shows no more at once than %i × %i pixels have room for, and the others when these are closed', async (...size) => {
  onTestFinished(() => page.viewport(412, 839));
  await page.viewport(...size);
  vi.spyOn(Notification, 'permission', 'get').mockReturnValue('denied');
  const notifications = new WebLocalNotifications();
  const heard = listen(notifications);
  const ids = [1, 2, 3, 4, 5, 6, 7, 8];
  for (const id of ids) await notifications.schedule({ id, title: 'Essay', text: 'Due in one hour. '.repeat(20) });
  vi.advanceTimersByTime(0);
  vi.useRealTimers();
  // The locator is looked up anew at each use and skips banners with `display: none`. So it means
  // the lowest visible one, and closing that lets the next one come up.
  const last = page.getByRole('button', { name: 'Close' }).last();
  for (let closed = 0; closed < ids.length; closed++) {
    await expect.element(last).toBeInViewport({ ratio: 0.99 });
    await last.click();
  }
  expect(heard.filter((event) => event.startsWith('clear'))).toHaveLength(ids.length);
});

it.each([
  ['from the start', true],
  ['soon after it', false],
])('also comes in a tab that nobody looks at %s, where the first page is never finished', async (_, isHidden) => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden);
  await new WebLocalNotifications().schedule({ id: 1, title: 'Essay', trigger: { at: NOW + DAY } });
  // as when the page is closed
  document.dispatchEvent(new Event('visibilitychange'));
  // Must come after the event above. That event uses up the one-time listener of the first
  // instance, but also starts its timer again. Otherwise the first instance would wake up at the
  // later event and fire as well.
  vi.clearAllTimers();
  const splashScreen = document.body.appendChild(document.createElement('div'));
  splashScreen.id = 'splash-screen';
  const notifications = new WebLocalNotifications();
  const heard = listen(notifications);
  if (!isHidden) document.dispatchEvent(new Event('visibilitychange'));
  vi.advanceTimersByTime(DAY);
  expect(heard).toEqual(['trigger 1']);
  await notifications.cancel(1);
  splashScreen.remove();
});

it('comes with the first page, below its header, and can be pushed away', async () => {
  vi.spyOn(Notification, 'permission', 'get').mockReturnValue('denied');
  await new WebLocalNotifications().schedule({ id: 1, title: 'Essay', trigger: { at: NOW + DAY } });
  vi.clearAllTimers();
  vi.setSystemTime(NOW + 2 * DAY);
  const splashScreen = document.body.appendChild(document.createElement('div'));
  splashScreen.id = 'splash-screen';
  const notifications = new WebLocalNotifications();
  const heard = listen(notifications);
  vi.advanceTimersByTime(DAY);
  // Still scheduled, as no timer starts behind the splash screen, but already counted as triggered
  // because its time is over.
  expect([heard, (await notifications.getAllTriggered()).map(({ id }) => id)]).toEqual([[], [1]]);

  webSplashScreen().hide();
  await vi.waitUntil(() => !splashScreen.isConnected);
  vi.advanceTimersByTime(0);
  vi.useRealTimers();
  const message = page.getByRole('button', { name: 'Essay' });
  await expect.element(message).toBeVisible();
  const banner = message.element().parentElement!;
  // The banner comes to rest at 64 pixels or lower, but its animation starts 24 pixels higher, so
  // the first measurements may be too small.
  await vi.waitFor(() => expect(banner.getBoundingClientRect().top).toBeGreaterThan(56));
  const move = (type: string, clientY: number): boolean =>
    banner.dispatchEvent(new PointerEvent(type, { isPrimary: true, clientY }));
  vi.spyOn(banner, 'setPointerCapture').mockReturnValue(); // there is no real pointer
  // 20 pixels are more than a tap but less than the 40 needed, so the banner comes back. 60 are
  // enough.
  for (const distance of [20, 60]) {
    expect(heard).toEqual(['trigger 1']);
    move('pointerdown', 100);
    move('pointermove', 100 - distance);
    move('pointerup', 100 - distance);
  }
  // The event follows only when the animation has ended.
  await vi.waitFor(() => expect(heard).toEqual(['trigger 1', 'clear 1']));
  expect(await notifications.getAllTriggered()).toEqual([]);
});

it('refuses what it cannot keep', async () => {
  const notifications = new WebLocalNotifications();
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await expect(notifications.schedule({ id: 1, trigger: { at: NOW + DAY } })).rejects.toThrow('full');
  // The failed save also takes the entry out of memory again.
  expect(await notifications.getAllScheduled()).toEqual([]);
});
