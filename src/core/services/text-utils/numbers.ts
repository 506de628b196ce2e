import { Translate } from '@/core/singletons';
import { formatFloat } from '../utils/numbers';

const UNITS = ['b', 'kb', 'mb', 'gb', 'tb'] as const;

/** A size for the user, such as "1.5 MB". */
export function bytesToSize(bytes: number, precision = 2): string {
  if (!(bytes >= 0)) return Translate.instant('core.notapplicable');

  let size = bytes;
  let unit = 0;
  for (; size >= 1024 && unit < UNITS.length - 1; unit++) size /= 1024;
  const number = formatFloat(roundToDecimals(size, precision));
  const name = Translate.instant(`core.size${UNITS[unit]}`);
  return Translate.instant('core.humanreadablesize', { size: number, unit: name });
}

/** Rounds a half away from zero, as sites do. */
export function roundToDecimals(number: number, decimals = 2): number {
  const text = String(Math.abs(number));
  if (!/^[\d.]+$/.test(text)) return Number(number.toFixed(decimals)); // a very large or small number, or none at all
  // The decimal point is moved in the text, as the result of a multiplication such as 1.005 * 100 is slightly too
  // small.
  return Math.sign(number) * Number(`${Math.round(Number(`${text}e${decimals}`))}e-${decimals}`);
}

/** Adds a zero to numbers with only one digit. */
export function twoDigits(number: string | number): string {
  return String(number).padStart(2, '0');
}
