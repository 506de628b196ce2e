/*
 * Drives a loads manager with hand-fed subjects and a simulated connection. A watched request
 * resolves with its first value; a later one is compared with it, and `onRefreshPage` fires at
 * most once per manager here, after the watched requests have completed or once the connection is
 * back.
 */
import { Subject } from 'rxjs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { CoreSitesReadingStrategy } from '@/core/services/sites/reading-strategy';
import { playConnection } from '@/testing/demo-site';
import { CoreLoadsManager } from './loads-manager';

test('tells the page once when the site has answered something else', async () => {
  const manager = new CoreLoadsManager();
  const refresh = vi.fn();
  const blocks = new Subject<{ id: number }[]>();
  const courses = new Subject<number>();
  manager.onRefreshPage.subscribe(refresh);
  const page = manager.startPageLoad({}, true);
  const component = manager.startComponentLoad({});
  expect([page.getReadingStrategy(), component.getReadingStrategy()]).toEqual(
    Array(2).fill(CoreSitesReadingStrategy.UPDATE_IN_BACKGROUND),
  );

  const shown = page.watchRequest(blocks);
  // Tolerates small growth: 20 counts as other than 1, since 20 > 11.
  const isOther = vi.fn((earlier: number, later: number) => later > earlier + 10);
  const shownCourses = component.watchRequest(courses, isOther);
  blocks.next([{ id: 1 }]);
  courses.next(1);
  // the page may change its own copy, which must not count as a change on the site
  (await shown)[0].id = 7;
  expect(await shownCourses).toBe(1);
  courses.next(20);
  courses.complete();
  await vi.waitFor(() => expect(isOther).toHaveBeenCalledWith(1, 20));
  // `courses` has changed, but `blocks` is still open, so the page isn't told yet.
  expect(refresh).not.toHaveBeenCalled();

  // Equal to the first answer, so the refresh comes from `courses`.
  blocks.next([{ id: 1 }]);
  blocks.complete();
  await vi.waitFor(() => expect(refresh).toHaveBeenCalledTimes(1));
  expect(manager.startPageLoad({}, false).getReadingStrategy()).toBeUndefined();
});

test('reads as usual for a component without a page', async () => {
  const watcher = new CoreLoadsManager().startComponentLoad({});
  const request = new Subject<number>();
  expect(watcher.getReadingStrategy()).toBeUndefined();
  const answer = watcher.watchRequest(request);
  // Fails before any value has come, so the promise itself rejects.
  request.error(new Error('Offline'));
  await expect(answer).rejects.toThrow('Offline');
});

test('has the page load once more when the connection comes after its last load', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  // Runs even when the test fails, so fake timers don't leak into other tests.
  onTestFinished(() => void vi.useRealTimers());
  const refresh = vi.fn();
  // Each entry is one manager's series of loads, and also labels its refresh calls.
  for (const connections of [['wifi'], ['none'], ['wifi', 'none']] as const) {
    const manager = new CoreLoadsManager();
    manager.onRefreshPage.subscribe(() => refresh(...connections));
    for (const [index, connection] of connections.entries()) {
      playConnection(connection);
      manager.startPageLoad({}, !index);
      manager.startComponentLoad({});
    }
  }
  for (const connection of ['wifi', 'none', 'wifi'] as const) {
    playConnection(connection);
    await vi.advanceTimersByTimeAsync(10_000);
  }
  // The manager that loaded only on wifi is absent, and the second return to wifi adds no call.
  expect(refresh.mock.calls).toEqual([['none'], ['wifi', 'none']]);
});
