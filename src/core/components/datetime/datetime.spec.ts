/*
 * Tests the date field and the picker that it opens, in several languages. The field is read
 * inside the test page, while the picker is looked up in the document and examined through its
 * shadow root. The languages are set on the shared Translate object, and month and day names come
 * from a date locale that is loaded separately.
 */
import { expect, it, vi } from 'vitest';
import { useDateLocale } from '@/core/services/lang/date-locales';
import { Translate } from '@/core/singletons';
import { showTemplate } from '@/testing/templates';

/**
 * Months count from 0, so 11 is December. The date is built in local time and then written as UTC,
 * so the expected 22:13 holds in any time zone.
 */
const EVENING = new Date(2026, 11, 24, 22, 13).toISOString();

it.each([
  ['format="core.strftimedatetimeshort"', '24/12/2026, 10:13 PM'],
  ['[countsTo24]="true"', '24 December 2026, 22:13'],
  ['format="%d de %B de %Y, %H:%M"', '24 de December de 2026, 22:13'],
])('writes a date (%s) as "%s"', (inputs, date) => {
  const page = showTemplate(`<core-datetime value="${EVENING}" ${inputs}>Due</core-datetime>`);
  expect((page.nativeElement as HTMLElement).querySelector('ion-input')!.value).toBe(date);
});

it('has names for screen readers in the language of the user, also when the picker changes', async () => {
  Translate.setTranslation('de', {
    'core.h5p.year': 'Jahr',
    'core.hour': 'Stunde',
    'core.minute': 'Minute',
    'core.next': 'Weiter',
    'core.previous': 'Zurück',
    'core.today': 'Heute',
  });
  Translate.use('de');
  const page = showTemplate('<core-datetime [hasTime]="true">Fällig</core-datetime>');
  (page.nativeElement as HTMLElement).querySelector<HTMLElement>('core-datetime')!.click();
  // While there is no ion-datetime yet, reading its shadowRoot throws, and waitFor tries again.
  const picker = await vi.waitFor(() => document.querySelector('ion-datetime')!.shadowRoot!);
  // An ion-button may carry its label on the button in its own shadow root, so that one is read
  // when the outer element has none.
  const names = () =>
    [...picker.querySelectorAll('[aria-label], ion-button')].map(
      (part) => part.ariaLabel ?? part.shadowRoot?.querySelector('button')?.ariaLabel,
    );
  const german = ['Zurück', 'Weiter', expect.stringMatching(/^Heute, /), 'Monat', 'Jahr', 'Stunde', 'Minute'];
  await vi.waitFor(() => expect(names()).toEqual(expect.arrayContaining(german)));

  const month = picker.querySelector<HTMLElement>('.calendar-month-year-toggle')!;
  month.click();
  // Once the list of months is open, the label must be gone again, not just translated.
  await vi.waitFor(() => expect([month.ariaExpanded, month.ariaLabel]).toEqual(['true', null]));
});

it('names months and days also in a language that the browser lacks', async () => {
  Translate.setTranslation('eu', { 'core.hour': 'ordu' });
  Translate.use('eu');
  await useDateLocale('eu');
  const page = showTemplate(`<core-datetime value="${EVENING}" [hasTime]="true">Data</core-datetime>`);
  (page.nativeElement as HTMLElement).querySelector('ion-input')!.click();
  const picker = await vi.waitFor(() => document.querySelector('ion-datetime')!.shadowRoot!);
  const textsOf = (selector: string) => [...picker.querySelectorAll(selector)].map((part) => part.textContent.trim());
  await vi.waitFor(() => expect(textsOf('.calendar-month-year-toggle')).toEqual(['abendua 2026']));
  expect(textsOf('.day-of-week')).toEqual(['al', 'ar', 'az', 'og', 'ol', 'lr', 'ig']);
  // 24 December 2026 is a Thursday, "osteguna" in Basque.
  expect(picker.querySelector('[data-day="24"][data-month="12"]')!.ariaLabel).toBe('osteguna 24 abendua');
  expect(picker.querySelector('[aria-label="ordu"]')).not.toBeNull();

  picker.querySelector<HTMLElement>('.calendar-month-year-toggle')!.click();
  await vi.waitFor(() => expect(textsOf('ion-picker-column-option')).toContain('urtarrila'));
  await useDateLocale('en');
});

it('has the same calendar as the field', async () => {
  Translate.setTranslation('fa', {});
  Translate.use('fa');
  const page = showTemplate(`<core-datetime value="${EVENING}">Due</core-datetime>`);
  (page.nativeElement as HTMLElement).querySelector('ion-input')!.click();
  const picker = await vi.waitFor(() => document.querySelector('ion-datetime')!.shadowRoot!);
  // Browsers use the Persian calendar for fa by default, where this day has another number. The
  // cell must show 24, though in Persian digits.
  await vi.waitFor(() => expect(picker.querySelector('[data-day="24"][data-month="12"]')?.textContent).toBe('۲۴'));
});
