import moment from 'moment';
import { findKnownCode, toStandardCodes } from '@/core/services/lang/standard-codes';

/** With their length in seconds, and their singular and plural in the date library. */
const UNITS = [
  ['year', 31536000, 'y', 'yy'],
  ['day', 86400, 'd', 'dd'],
  ['hour', 3600, 'h', 'hh'],
  ['minute', 60, 'm', 'mm'],
  ['second', 1, 'ss', 'ss'],
] as const;

/** Durations, and functions that run once. */
export class CoreTime {
  /**
   * A duration in words, like "2 hours 5 minutes".
   *
   * @param precision The largest number of units in the text.
   */
  static formatTime(seconds: number, precision = 2): string {
    return this.format(seconds, precision, 'long');
  }

  /** A duration in short, like "2h 5m". */
  static formatTimeShort(seconds: number): string {
    return this.format(seconds, UNITS.length, 'narrow');
  }

  /** Makes a function that only does its work at the first call. */
  static once<Args extends unknown[]>(fn: (...args: Args) => unknown): (...args: Args) => void {
    let called = false;
    return (...args) => {
      if (called) return;
      called = true;
      fn(...args);
    };
  }

  // The browser knows the names of the units, with their plural forms. Where it doesn't, the date library has the long ones.
  private static format(seconds: number, precision: number, unitDisplay: 'long' | 'narrow'): string {
    let rest = Math.abs(Math.round(seconds));
    const parts = UNITS.map(([unit, length, one, more]) => {
      const count = Math.floor(rest / length);
      rest -= count * length;
      return { unit, count, name: count === 1 ? one : more };
    });

    const shown = parts.filter(({ count }) => count > 0).slice(0, Math.max(precision, 1));
    const options = { style: 'unit', unitDisplay, numberingSystem: 'latn' } as const;
    const isNamed = unitDisplay === 'narrow' || !!findKnownCode();
    return (shown.length ? shown : parts.slice(-1))
      .map(({ unit, count, name }) =>
        isNamed
          ? new Intl.NumberFormat(toStandardCodes(), { ...options, unit }).format(count)
          : moment.localeData().relativeTime(count, true, name, false),
      )
      .join(' ');
  }
}
