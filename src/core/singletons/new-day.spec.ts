/*
 * Moves a fake clock past midnight, then jumps over several days, and counts how often `newDay`
 * emits.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { CoreDateDayOrTimePipe } from '@/core/pipes/date-day-or-time';
import { newDay } from './new-day';

afterEach(() => void vi.useRealTimers());

test('another day is noticed at midnight, and once more when the device has slept over one', () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 30, 23, 58) });
  const pipe = new CoreDateDayOrTimePipe();
  const written = Date.now() / 1000;
  const seen: string[] = [];
  const days = newDay.subscribe(() => seen.push(pipe.transform(written)));
  expect(pipe.transform(written)).toBe('11:58 PM');
  vi.advanceTimersByTime(60_000);
  expect(seen).toEqual([]);
  // The ticks run from 23:59 to 00:02. Only the one at 00:00 finds another date.
  vi.advanceTimersByTime(3 * 60_000);
  expect(seen).toEqual(['Wed']);

  // no timer runs meanwhile
  vi.setSystemTime(new Date(2027, 0, 9, 8));
  const comeBack = () => document.dispatchEvent(new Event('visibilitychange'));
  comeBack();
  // Coming back again on the same day must not emit again.
  comeBack();
  expect(seen).toEqual(['Wed', '30/12/2026']);
  days.unsubscribe();
});
