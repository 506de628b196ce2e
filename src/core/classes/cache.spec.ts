/*
 * Checks that an invalidated value is hidden unless asked for, and that storing again, even a 0,
 * makes it readable.
 */
import { expect, it } from 'vitest';
import { CoreCache } from './cache';

it('keeps invalidated values for those who take them', () => {
  const cache = new CoreCache();
  expect(cache.setValue(1, 'size', 5)).toBe(5);
  cache.invalidate(1);
  expect([cache.getValue(1, 'size'), cache.getValue(1, 'size', true)]).toEqual([undefined, 5]);
  cache.setValue(1, 'size', 0);
  expect(cache.getValue(1, 'size')).toBe(0);
});
