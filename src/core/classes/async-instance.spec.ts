/*
 * Checks that calls made through the holder reach the real object, whether it is set later or
 * built on first use.
 */
import { expect, it, vi } from 'vitest';
import { asyncInstance } from './async-instance';

class Counter {
  private count = 0;
  add(number: number): number {
    return (this.count += number);
  }
}

it('lets calls wait for the object', async () => {
  const holder = asyncInstance<Counter>();
  const early = holder.add(2);
  holder.setInstance(new Counter());
  expect([await early, await holder.add(3)]).toEqual([2, 5]);
});

it('builds the object once, and again after a failure', async () => {
  const build = vi
    .fn()
    .mockRejectedValueOnce(new Error('broken'))
    .mockImplementation(async () => new Counter());
  const holder = asyncInstance<Counter>(build);
  await expect(holder.add(1)).rejects.toThrow('broken');
  // Both calls share one build and so one counter, which gives 1 and then 2.
  expect(await Promise.all([holder.add(1), holder.add(1)])).toEqual([1, 2]);
  expect(build).toHaveBeenCalledTimes(2);
});

it('can be answered by an asynchronous function', async () => {
  const holder = asyncInstance<Counter>();
  // Resolving a promise looks for `then` on the holder. If that were forwarded like other names,
  // this would wait for an object that is never set.
  expect(await Promise.resolve(holder)).toBe(holder);
});
