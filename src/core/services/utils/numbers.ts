import { Translate } from '@/core/singletons';
import { findKnownCode } from '../lang/standard-codes';

const NUMBER = /^[+-]?(?:\d+\.?\d*|\.\d+)$/;

/** Of the languages whose numbers some browsers don't know, these have a point. The others have a comma, as in German. */
const LANGUAGES_WITH_POINT = ['km', 'mn'];

function decimalSeparator(): string {
  const language = findKnownCode() ?? (LANGUAGES_WITH_POINT.includes(Translate.getCurrentLang()) ? 'en' : 'de');
  const format = new Intl.NumberFormat(language, { numberingSystem: 'latn' });
  return format.formatToParts(0.5).find((part) => part.type === 'decimal')?.value ?? '.';
}

/** A number in the user's language. */
export function formatFloat(value?: number | string | null): string {
  const text = String(value ?? '').trim();
  return NUMBER.test(text) ? String(Number(text)).replace('.', decimalSeparator()) : text;
}

/**
 * Reads a number that the user has typed in his or her language. An empty text is answered unchanged.
 *
 * @param strict Whether to answer false for a text that is no number. Otherwise, the number at its beginning is
 * answered.
 */
export function unformatFloat(text?: string | number | null, strict = false): number | false | '' {
  const number = String(text ?? '')
    .trim()
    .replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) & 15)) // the digits on Arabic and Persian keyboards
    .replace('٫', '.')
    .replace(decimalSeparator(), '.');
  if (!number) return '';
  if (strict) return NUMBER.test(number) && Number(number);
  return parseFloat(number);
}
