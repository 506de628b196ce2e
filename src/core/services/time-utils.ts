import { Injectable } from '@angular/core';
import moment from 'moment';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { convertPHPToMoment, toDateFormat } from './time-utils/formats';

const PICKER_YEARS = 20;

/** Formats dates in the user's language. Sites send times in seconds, while the app stores milliseconds. */
@Injectable({ providedIn: 'root' })
export class CoreTimeUtilsProvider {
  /** Changes how elapsed times are written: seconds are counted, and larger units begin at usual numbers. */
  initialize(): void {
    moment.relativeTimeThreshold('s', 60);
    // Must be set after "s", which changes it. One second is still written as "a few seconds", as most languages have
    // no singular for this text.
    moment.relativeTimeThreshold('ss', 1);
    moment.relativeTimeThreshold('m', 60);
    moment.relativeTimeThreshold('h', 24);
    moment.relativeTimeThreshold('d', 30);
    moment.relativeTimeThreshold('M', 12);
  }

  /** Converts a date format of sites (strftime) to one of the date library (moment). */
  convertPHPToMoment(format: unknown): string {
    return convertPHPToMoment(format);
  }

  /** Adapts a format to inputs for date and time. These support neither literal text nor a 12-hour clock. */
  fixFormatForDatetime(format?: string): string {
    const plain = (format ?? '').replace(/[[\]]/g, '');
    return plain.includes('A') ? plain.replace(/ ?A/g, '').replace(/h/g, 'H') : plain;
  }

  /**
   * A date in the user's language.
   *
   * @param timestamp In milliseconds.
   * @param format Translation key of the format, or a format.
   * @param convert Whether the format is one of sites.
   * @param fixDay Whether to write days without a leading zero.
   * @param fixHour Whether to write the hours of a 12-hour clock without a leading zero.
   */
  userDate(
    timestamp: number,
    format = 'core.strftimedaydatetime',
    convert = true,
    fixDay = true,
    fixHour = true,
  ): string {
    let pattern = Translate.instant(format);
    if (fixDay) pattern = pattern.replace(/%d/g, '%e');
    if (fixHour) pattern = pattern.replace('%I', '%l');
    if (convert) pattern = toDateFormat(pattern);
    return moment(timestamp).format(pattern);
  }

  /** The current time in seconds. */
  timestamp(): number {
    return Math.round(Date.now() / 1000);
  }

  /** The current time as 14 digits, for unique file names. The last two are hundredths of a second. */
  readableTimestamp(): string {
    return moment().format('YYYYMMDDHHmmSS');
  }

  /** A time in milliseconds as ISO 8601 text; the current time by default. */
  toDatetimeFormat(timestamp?: number): string {
    return new Date(timestamp || Date.now()).toISOString();
  }

  /** Converts a date to seconds. */
  readonly convertToTimestamp: (date: moment.MomentInput, applyOffset?: boolean) => number = (date) =>
    moment(date).unix();

  /** The full format for a short one, such as "LT", in the user's language. */
  getLocalizedDateFormat(token: string): string {
    return moment.localeData().longDateFormat(token as moment.LongDateFormatKey);
  }

  /** When the day of a time began, by the device's time zone. Both times are in seconds. */
  getMidnightForTimestamp(timestamp?: number): number {
    return moment(timestamp ? timestamp * 1000 : Date.now())
      .startOf('day')
      .unix();
  }

  /** The last year that date inputs offer. */
  getDatetimeDefaultMax(): string {
    return String(moment().year() + PICKER_YEARS);
  }

  /** The first year that date inputs offer. */
  getDatetimeDefaultMin(): string {
    return String(moment().year() - PICKER_YEARS);
  }

  formatTime(seconds: number, precision = 2): string {
    return CoreTime.formatTime(seconds, precision);
  }

  formatDuration(seconds: number, precision?: number): string {
    return CoreTime.formatTime(seconds, precision);
  }

  formatTimeShort(seconds: number): string {
    return CoreTime.formatTimeShort(seconds);
  }

  formatDurationShort(seconds: number): string {
    return CoreTime.formatTimeShort(seconds);
  }
}

export const CoreTimeUtils = makeSingletonProxy(CoreTimeUtilsProvider);
