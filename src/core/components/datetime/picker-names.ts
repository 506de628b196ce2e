import { Translate } from '@/core/singletons';

/** Ionic 9.0.5 has English names for the parts of its picker. This gives screen readers those of the user's language. */
export async function namePickerParts(picker: HTMLIonDatetimeElement, locale: string): Promise<void> {
  await picker.componentOnReady();
  const root = picker.shadowRoot!;
  const text = (key: string): string => Translate.instant(key);
  root.querySelector('[part~="previous-button"]')?.setAttribute('aria-label', text('core.previous'));
  root.querySelector('[part~="next-button"]')?.setAttribute('aria-label', text('core.next'));

  const fields = new Intl.DisplayNames(locale, { type: 'dateTimeField' });
  const names: Record<string, string | undefined> = {
    'Select a date': text('core.date'),
    'Select a day': fields.of('day'),
    'Select a month': fields.of('month'),
    'Select a year': fields.of('year'),
    'Select an hour': fields.of('hour'),
    'Select a minute': fields.of('minute'),
    'Select a day period': fields.of('dayPeriod'),
  };
  const update = (): void => {
    for (const part of root.querySelectorAll('[aria-label]')) {
      const label = part.ariaLabel!;
      if (label.endsWith(' year picker')) {
        // without this name, the button has that of the month that is shown
        part.removeAttribute('aria-label');
        part.ariaExpanded = String(label.startsWith('Hide'));
        continue;
      }
      const name = names[label] ?? label.replace(/^Today(?=, )/, text('core.today'));
      if (name !== label) part.ariaLabel = name;
    }
  };
  update();
  new MutationObserver(update).observe(root, { subtree: true, childList: true, attributeFilter: ['aria-label'] });
}
