/*
 * Checks the exact text that formats, dates and durations give for fixed inputs. Dates are built
 * from local parts, so the results are the same in different time zones. Some tests first change
 * shared state, such as the locale, the clock or moment's thresholds.
 */
import moment from 'moment';
import { afterEach, expect, it, vi } from 'vitest';
import { Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { useDateLocale } from './lang/date-locales';
import { CoreTimeUtils } from './time-utils';

afterEach(() => {
  // Otherwise the set clock would stay in use for later tests.
  vi.useRealTimers();
});

// Brackets keep moment from reading literal letters as codes, such as the "a" of "at". An unknown
// code like %Q and a lone % at the end stay as they are, and a value that is no text gives an
// empty format.
it.each<[format: unknown, converted: string]>([
  ['%A, %e %B %Y', 'dddd[, ]D[ ]MMMM[ ]YYYY'],
  ['%d %B, %H', 'DD[ ]MMMM[, ]HH'],
  ['at %I:%M %p', '[at ]hh[:]mm[ ]A'],
  ['100%% %Q%', '[100]%[ ]%Q%'],
  ['%C%n', '\n'],
  [5, ''],
  [undefined, ''],
])('converts the format %j', (format, converted) => {
  expect(CoreTimeUtils.convertPHPToMoment(format)).toBe(converted);
});

it('writes dates in the language of the user', async () => {
  const time = new Date(2024, 2, 5, 9, 7).getTime();
  expect(CoreTimeUtils.userDate(time)).toBe('Tuesday, 5 March 2024, 9:07 AM');
  expect(CoreTimeUtils.userDate(time, 'core.strftimetime')).toBe('9:07 AM');
  expect(CoreTimeUtils.userDate(time, '%d %I %I', true, false, false)).toBe('05 09 09');
  // With conversion, this would become literal text and be written as the letters YYYY.
  expect(CoreTimeUtils.userDate(time, 'YYYY', false)).toBe('2024');

  await useDateLocale('de');
  expect(CoreTimeUtils.userDate(time, '%A, %d. %B')).toBe('Dienstag, 5. März');
  expect(CoreTimeUtils.getLocalizedDateFormat('L')).toBe('DD.MM.YYYY');
});

it('makes formats fit for inputs', () => {
  const formats = ['[h] A', 'D MMM h:mm A', 'HH[:]mm', ''];
  expect(formats.map((format) => CoreTimeUtils.fixFormatForDatetime(format))).toEqual(['H', 'D MMM H:mm', 'HH:mm', '']);
});

it('tells the time', () => {
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 9, 7, 8, 560) });
  expect(CoreTimeUtils.readableTimestamp()).toBe('20240305090756');
  // The clock is at 8.56 seconds, which rounds up to 9, one more than the floor.
  expect(CoreTimeUtils.timestamp()).toBe(Math.floor(Date.now() / 1000) + 1);
  expect(CoreTimeUtils.getMidnightForTimestamp()).toBe(new Date(2024, 2, 5).getTime() / 1000);
  expect(CoreTimeUtils.toDatetimeFormat(1000)).toBe('1970-01-01T00:00:01.000Z');
  expect(CoreTimeUtils.convertToTimestamp('1970-01-01T00:00:01.000Z')).toBe(1);
  expect([CoreTimeUtils.getDatetimeDefaultMin(), CoreTimeUtils.getDatetimeDefaultMax()]).toEqual(['2004', '2044']);
});

it('counts seconds instead of calling them a few', () => {
  CoreTimeUtils.initialize();
  // With moment's default thresholds, 59 seconds would be "a minute", 3540 seconds "an hour" and
  // 29 days "a month".
  const durations = [3, 59, 3540, 86400 * 29].map((seconds) => moment.duration(seconds, 's').humanize());
  expect(durations).toEqual(['3 seconds', '59 seconds', '59 minutes', '29 days']);
});

it('writes durations', () => {
  // A unit of 0 is left out: 3630 seconds are 1 hour, 0 minutes and 30 seconds.
  const durations = [7500, 3630, 1, 0].map((seconds) => CoreTimeUtils.formatTime(seconds));
  expect(durations).toEqual(['2 hours 5 minutes', '1 hour 30 seconds', '1 second', '0 seconds']);
  expect([CoreTime.formatTime(93784, 1), CoreTime.formatTimeShort(3725)]).toEqual(['1 day', '1h 2m 5s']);
  Translate.use('de');
  expect(CoreTime.formatTime(7260)).toBe('2 Stunden 1 Minute');
});

it('runs a function once', () => {
  const fn = vi.fn();
  const once = CoreTime.once(fn);
  once(1);
  once(2);
  expect(fn.mock.calls).toEqual([[1]]);
});
