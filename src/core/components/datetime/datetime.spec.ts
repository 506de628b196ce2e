import { expect, it } from 'vitest';
import { showTemplate } from '@/testing/templates';

const EVENING = new Date(2026, 11, 24, 22, 13).toISOString();

it.each([
  ['format="core.strftimedatetimeshort"', '24/12/2026, 10:13 PM'],
  ['[countsTo24]="true"', '24 December 2026, 22:13'],
  ['format="%d de %B de %Y, %H:%M"', '24 de December de 2026, 22:13'],
])('writes a date (%s) as "%s"', (inputs, date) => {
  const page = showTemplate(`<core-datetime value="${EVENING}" ${inputs}>Due</core-datetime>`);
  expect((page.nativeElement as HTMLElement).querySelector('ion-input')!.value).toBe(date);
});
