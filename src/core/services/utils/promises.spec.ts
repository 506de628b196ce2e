/*
 * Checks the promise helpers by the order in which things end and by what was called. The earlier
 * tests run on real timers with short waits. The last two switch to fake ones and advance them by
 * hand, so the real ones are put back after each test.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { CoreUtils } from '@/core/services/utils';

afterEach(() => {
  vi.useRealTimers();
});

it('waits for all promises and fails with the very error', async () => {
  const error = new Error('broken');
  const ended: string[] = [];
  const slow = CoreUtils.wait(10).then(() => ended.push('slow'));
  // The first promise has failed before `slow` ends, so finding "slow" in the list shows that the
  // rejection was held back until both had settled.
  await expect(CoreUtils.allPromises([Promise.reject(error), slow])).rejects.toBe(error);
  expect(ended).toEqual(['slow']);
});

it('ignores failures', async () => {
  const broken = (): Promise<number> => Promise.reject(new Error('broken'));
  expect([await CoreUtils.ignoreErrors(broken()), await CoreUtils.ignoreErrors(broken(), [])]).toEqual([undefined, []]);
  expect([await CoreUtils.promiseWorks(broken()), await CoreUtils.promiseFails(broken())]).toEqual([false, true]);
});

it('runs functions in order and stops at a failure that others wait for', async () => {
  const calls: string[] = [];
  const item = (name: string, blocking: boolean, fails = false) => ({
    blocking,
    function: async () => {
      await CoreUtils.nextTick();
      calls.push(name);
      if (fails) throw new Error(name);
    },
  });
  await expect(
    CoreUtils.executeOrderedPromises([item('a', true), item('b', true, true), item('c', true)]),
  ).rejects.toThrow('b');
  // `c` is missing because the failure of `b` ends the loop before `c` is started.
  expect(calls).toEqual(['a', 'b']);
});

it('limits how often a function runs', () => {
  vi.useFakeTimers();
  const late = vi.fn();
  const rare = vi.fn();
  const debounced = CoreUtils.debounce(late, 100);
  const throttled = CoreUtils.throttle(rare, 20);
  [1, 2, 3].forEach((call) => {
    debounced(call);
    throttled(call);
  });
  expect([late.mock.calls, rare.mock.calls]).toEqual([[], [[1]]]);
  vi.advanceTimersByTime(100);
  // Each debounced call restarts the 100 ms, so just 3 arrives. The throttled function ran with 1
  // at once; 3 replaced 2 while waiting and ran after 20 ms.
  expect([late.mock.calls, rare.mock.calls]).toEqual([[[3]], [[1], [3]]]);
});

it('waits for a condition until it is told to stop', async () => {
  vi.useFakeTimers();
  let holds = false;
  const condition = vi.fn(() => holds);
  const waiting = CoreUtils.waitFor(condition);
  const stopped = CoreUtils.waitFor(condition);
  stopped.cancel();
  vi.advanceTimersByTime(1000);
  holds = true;
  vi.advanceTimersByTime(1000);
  await waiting;
  // Two checks at once, 20 in the first second and one at 1050 ms make 23. The finished wait has
  // cleared its interval, so the number stays.
  const calls = condition.mock.calls.length;
  vi.advanceTimersByTime(1000);
  expect(condition).toHaveBeenCalledTimes(calls);
});
