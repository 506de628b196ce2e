/*
 * Calls `transform` on pipes made with `new`, without any template, and compares the texts.
 * Expected dates are formatted with moment from the same instant, so that the results do not
 * depend on the time zone of the machine.
 */
import moment from 'moment';
import { expect, test, vi } from 'vitest';
import { Translate } from '@/core/singletons';
import { CoreBytesToSizePipe } from './bytes-to-size';
import { CoreCreateLinksPipe } from './create-links';
import { CoreDateDayOrTimePipe } from './date-day-or-time';
import { CoreFormatDatePipe } from './format-date';
import { CoreNounPipe } from './noun';
import { CoreSecondsToHMSPipe } from './seconds-to-hms';
import { CoreTimeAgoPipe } from './time-ago';
import { CoreToLocaleStringPipe } from './to-locale-string';

// 3725 seconds are 1 hour, 2 minutes and 5 seconds. Without hours, the full hour is dropped and
// not added to the minutes, which gives 02:05 and not 62:05. Fractions are rounded down, and
// negative or absent values count as 0.
test.each([
  [3725, true, '01:02:05'],
  [3725, false, '02:05'],
  [59.9, true, '00:00:59'],
  ['90', true, '00:01:30'],
  [0, true, '00:00:00'],
  [-3, true, '00:00:00'],
  ['-5', true, '00:00:00'],
  [undefined, true, '00:00:00'],
])('%s seconds, with hours: %s', (value, showHours, text) => {
  expect(new CoreSecondsToHMSPipe().transform(value, showHours)).toBe(text);
});

test('what is no number is shown as it is', () => {
  // Keeps the expected errors out of the test output.
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const pipes = [
    CoreBytesToSizePipe,
    CoreDateDayOrTimePipe,
    CoreSecondsToHMSPipe,
    CoreTimeAgoPipe,
    CoreToLocaleStringPipe,
  ];
  expect(pipes.map((Pipe) => new Pipe().transform('abc'))).toEqual(pipes.map(() => 'abc'));
  expect(log).toHaveBeenCalledWith(expect.stringContaining('Invalid value received'), 'abc');
});

test('dates by how long ago they were', () => {
  const now = moment();
  const pipe = new CoreDateDayOrTimePipe();
  const at = (date: moment.Moment): string => pipe.transform(date.unix());
  expect(at(now)).toBe(now.format('hh:mm A'));
  expect(at(now.clone().subtract(1, 'day'))).toBe(now.clone().subtract(1, 'day').format('ddd'));
  // Eight days ago is beyond the last week, so the weekday gives way to the full date.
  expect(at(now.clone().subtract(8, 'days'))).toBe(now.clone().subtract(8, 'days').format('DD/MM/YYYY'));
});

test('moments in seconds and in milliseconds', () => {
  const pipe = new CoreToLocaleStringPipe();
  expect(pipe.transform(1700000000)).toBe(pipe.transform(1700000000000));
  expect(pipe.transform(-1)).toBe('');
  expect(new CoreFormatDatePipe().transform(1700000000000, 'strftimedate')).toBe(
    moment(1700000000000).format('D MMMM YYYY'),
  );
  // With false, "LLL" goes to moment as its own format and is not converted from a PHP one.
  expect(new CoreFormatDatePipe().transform(1700000000000, 'LLL', false)).toBe(moment(1700000000000).format('LLL'));
});

// The full stop that ends the sentence stays outside the link. Addresses in an existing link or in
// an attribute stay as they are, as the markup around them is matched first.
test.each([
  ['See https://a.example/x?y=1.', 'See <a href="https://a.example/x?y=1">https://a.example/x?y=1</a>.'],
  ['<a href="https://a.example">https://a.example</a>', '<a href="https://a.example">https://a.example</a>'],
  ['<img src="https://a.example/i.png">', '<img src="https://a.example/i.png">'],
])('links in %s', (text, html) => {
  expect(new CoreCreateLinksPipe().transform(text)).toBe(html);
});

// Turkish has a dotless small letter for "I", so lowercasing must follow the language: without it,
// the result would contain "i".
test.each([
  ['en', 'Notes', 'notes'],
  ['de', 'Notizen', 'Notizen'],
  ['tr', 'IŞIK', 'ışık'],
])('a noun in a sentence of the language %s', (lang, name, noun) => {
  // Comes before `transform`, which reads the current language at each call.
  Translate.use(lang);
  expect(new CoreNounPipe().transform(name)).toBe(noun);
});
