import { Translate } from '@/core/singletons';

const NUMBER = /^[+-]?(?:\d+\.?\d*|\.\d+)$/;

function decimalSeparator(): string {
  const format = new Intl.NumberFormat(Translate.getCurrentLang() || undefined, { numberingSystem: 'latn' });
  return format.formatToParts(0.5).find((part) => part.type === 'decimal')?.value ?? '.';
}

/** A number as people write it in the user's language. */
export function formatFloat(value?: number | string | null): string {
  const text = String(value ?? '').trim();
  return NUMBER.test(text) ? String(Number(text)).replace('.', decimalSeparator()) : text;
}

/**
 * The number that somebody typed in their language. Nothing typed gives the empty text.
 *
 * @param strict Whether to answer false when it is no number, instead of reading as far as it goes.
 */
export function unformatFloat(text?: string | number | null, strict = false): number | false | '' {
  const number = String(text ?? '').trim()
    .replace(/[٠-٩۰-۹]/g, (digit) => String(digit.charCodeAt(0) & 15)) // as keyboards in Arabic and Persian have them
    .replace('٫', '.')
    .replace(decimalSeparator(), '.');
  if (!number) return '';
  if (strict) return NUMBER.test(number) && Number(number);
  return parseFloat(number);
}
