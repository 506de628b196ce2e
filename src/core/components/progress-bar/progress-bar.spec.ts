import { expect, test } from 'vitest';
import { showTemplate } from '@/testing/templates';

test.each([
  ['progress="42.9"', '42', '42%'],
  ['progress="42" text="4 / 5"', '42', '4 / 5'],
  ['[progress]="-5"', undefined, ''],
  ['progress="soon"', undefined, ''],
])('%s', (inputs, value, text) => {
  const element = showTemplate(`<core-progress-bar ${inputs}></core-progress-bar>`).nativeElement as HTMLElement;
  expect(element.querySelector('progress')?.getAttribute('aria-valuenow')).toBe(value);
  expect(element.textContent.trim()).toBe(text);
});
