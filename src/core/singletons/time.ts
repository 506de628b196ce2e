import { Translate } from '@/core/singletons';

const UNITS = [
  ['year', 31536000],
  ['day', 86400],
  ['hour', 3600],
  ['minute', 60],
  ['second', 1],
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

  // The browser knows the names of the units in all languages, with their plural forms.
  private static format(seconds: number, precision: number, unitDisplay: 'long' | 'narrow'): string {
    const languages = [Translate.getCurrentLang(), 'en'].filter((language) => !!language);
    let rest = Math.abs(Math.round(seconds));
    const parts = UNITS.map(([unit, length]) => {
      const count = Math.floor(rest / length);
      rest -= count * length;
      return { unit, count };
    });

    const shown = parts.filter(({ count }) => count > 0).slice(0, Math.max(precision, 1));
    const options = { style: 'unit', unitDisplay, numberingSystem: 'latn' } as const;
    return (shown.length ? shown : parts.slice(-1))
      .map(({ unit, count }) => new Intl.NumberFormat(languages, { ...options, unit }).format(count))
      .join(' ');
  }
}
