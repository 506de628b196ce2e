/*
 * Renames the English parts of the picker in an open shadow root, both once and whenever the
 * picker draws itself anew. Labels are looked up by their exact English text, and dates in them
 * are translated word by word if the browser lacks the language, in which case visible texts are
 * replaced too. A mutation observer repeats this, so each replacement must leave alone what is
 * already translated.
 */
import moment from 'moment';
import { findKnownCode, toStandardCodes } from '@/core/services/lang/standard-codes';
import { Translate } from '@/core/singletons';

/** Ionic 9.0.5 has English names for the parts of its picker. This gives screen readers those of the user's language. */
export async function namePickerParts(picker: HTMLIonDatetimeElement): Promise<void> {
  // Until the picker is ready, its shadow root may not hold the elements that are searched below.
  await picker.componentOnReady();
  const root = picker.shadowRoot!;
  const text = (key: string): string => Translate.instant(key);
  root.querySelector('[part~="previous-button"]')?.setAttribute('aria-label', text('core.previous'));
  root.querySelector('[part~="next-button"]')?.setAttribute('aria-label', text('core.next'));

  const fields = new Intl.DisplayNames(toStandardCodes(), { type: 'dateTimeField' });
  const names: Record<string, string | undefined> = {
    'Select a date': text('core.date'),
    'Select a day': text('core.day'),
    'Select a month': fields.of('month'),
    'Select a year': text('core.h5p.year'),
    'Select an hour': text('core.hour'),
    'Select a minute': text('core.minute'),
    'Select a day period': fields.of('dayPeriod'),
  };
  const translate = findKnownCode() ? undefined : translateDates;
  const update = (): void => {
    if (translate) translateTexts(root, picker.firstDayOfWeek);
    for (const part of root.querySelectorAll('[aria-label]')) {
      const label = part.ariaLabel!;
      // "Show year picker" becomes aria-expanded "false", and "Hide year picker" becomes "true".
      // The observer doesn't watch that attribute, so setting it causes no further update.
      if (label.endsWith(' year picker')) {
        // without this name, the button has that of the month that is shown
        part.removeAttribute('aria-label');
        part.ariaExpanded = String(label.startsWith('Hide'));
        continue;
      }
      const name = names[label] ?? (translate?.(label) ?? label).replace(/^Today(?=, )/, text('core.today'));
      // Writing an equal label would still count as a mutation, and the observer would call this
      // without end.
      if (name !== label) part.ariaLabel = name;
    }
  };
  update();
  new MutationObserver(update).observe(root, {
    subtree: true,
    childList: true,
    characterData: !!translate,
    attributeFilter: ['aria-label'],
  });
}

/** Gives a picker the names of months and days that the browser doesn't have in the user's language. */
function translateTexts(root: ShadowRoot, firstDayOfWeek: number): void {
  const days = [...root.querySelectorAll('.day-of-week')].map((day) => day.firstChild);
  const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const node = texts.currentNode as Text;
    const day = days.indexOf(node);
    // Column heads are named by their place, as days count from Sunday as 0: with Monday first,
    // the seventh head gives (6 + 1) % 7 = 0.
    const name = day < 0 ? translateDates(node.data) : moment.weekdaysMin((day + firstDayOfWeek) % 7);
    if (name !== node.data) node.data = name;
  }
}

function translateDates(text: string): string {
  const english = moment.localeData('en');
  const [months, days] = [english.months(), english.weekdays()];
  // Words that are neither a month nor a day stay, such as "Today", which the caller replaces
  // afterwards.
  return text.replace(/[A-Z][a-z]+/g, (word) => {
    if (months.includes(word)) return moment.months(months.indexOf(word));
    return days.includes(word) ? moment.weekdays(days.indexOf(word)) : word;
  });
}
