import { Translate } from '@/core/singletons';
import { formatFloat } from '../utils/numbers';

const UNITS = ['b', 'kb', 'mb', 'gb', 'tb'] as const;

/** A size for people, like "1.5 MB". */
export function bytesToSize(bytes: number, precision = 2): string {
  if (!(bytes >= 0)) return Translate.instant('core.notapplicable');

  let size = bytes;
  let unit = 0;
  for (; size >= 1024 && unit < UNITS.length - 1; unit++) size /= 1024;
  const number = formatFloat(roundToDecimals(size, precision));
  const name = Translate.instant(`core.size${UNITS[unit]}`);
  return Translate.instant('core.humanreadablesize', { size: number, unit: name });
}

/** Rounds halves away from zero, as sites do. */
export function roundToDecimals(number: number, decimals = 2): number {
  const text = String(Math.abs(number));
  if (!/^[\d.]+$/.test(text)) return Number(number.toFixed(decimals)); // very large, very small, or no number
  // the decimal point is moved in the text: a product like 1.005 * 100 is a little too small
  return Math.sign(number) * Number(`${Math.round(Number(`${text}e${decimals}`))}e-${decimals}`);
}

/** At least two digits. */
export function twoDigits(number: string | number): string {
  return String(number).padStart(2, '0');
}
