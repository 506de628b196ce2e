import { Injectable } from '@angular/core';
import moment from 'moment';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreTime } from '@/core/singletons/time';
import { convertPHPToMoment } from './time-utils/formats';

const PICKER_YEARS = 20;

/** Dates in the user's language. Servers count in seconds, the app's own records in milliseconds. */
@Injectable({ providedIn: 'root' })
export class CoreTimeUtilsProvider {
  /** Makes "a few seconds ago" say how many, and the larger units start where people expect them. */
  initialize(): void {
    moment.relativeTimeThreshold('s', 60);
    // must come after "s", which sets it; one second are "a few", as most languages have no singular here
    moment.relativeTimeThreshold('ss', 1);
    moment.relativeTimeThreshold('m', 60);
    moment.relativeTimeThreshold('h', 24);
    moment.relativeTimeThreshold('d', 30);
    moment.relativeTimeThreshold('M', 12);
  }

  /** Turns a date format of the servers (strftime) into one of the date library. */
  convertPHPToMoment(format: unknown): string {
    return convertPHPToMoment(format);
  }

  /** Makes a format fit for date and time inputs, which know neither literals nor a 12-hour clock. */
  fixFormatForDatetime(format?: string): string {
    const plain = (format ?? '').replace(/[[\]]/g, '');
    return plain.includes('A') ? plain.replace(/ ?A/g, '').replace(/h/g, 'H') : plain;
  }

  /**
   * A date in the user's language.
   *
   * @param timestamp In milliseconds.
   * @param format Translation key of the format, or a format.
   * @param convert Whether it is a format of the servers.
   * @param fixDay Whether to leave out the zero in front of days.
   * @param fixHour Whether to leave out the zero in front of hours of a 12-hour clock.
   */
  userDate(timestamp: number, format = 'core.strftimedaydatetime', convert = true, fixDay = true, fixHour = true): string {
    let pattern = Translate.instant(format);
    if (fixDay) pattern = pattern.replace(/%d/g, '%e');
    if (fixHour) pattern = pattern.replace('%I', '%l');
    // some languages inflect the month only where they find "D MMMM"
    if (convert) pattern = this.convertPHPToMoment(pattern).replace(/\[( +)\]/g, '$1');
    return moment(timestamp).format(pattern);
  }

  /** Now, in seconds. */
  timestamp(): number {
    return Math.round(Date.now() / 1000);
  }

  /** Now as 14 digits that make a file name unique; the last two are hundredths of a second. */
  readableTimestamp(): string {
    return moment().format('YYYYMMDDHHmmSS');
  }

  /** The ISO 8601 text of a time in milliseconds, or of now. */
  toDatetimeFormat(timestamp?: number): string {
    return new Date(timestamp || Date.now()).toISOString();
  }

  /** A date in seconds. */
  readonly convertToTimestamp: (date: moment.MomentInput, applyOffset?: boolean) => number = (date) => moment(date).unix();

  /** What a format such as "LT" means in the user's language. */
  getLocalizedDateFormat(token: string): string {
    return moment.localeData().longDateFormat(token as moment.LongDateFormatKey);
  }

  /** When the day of a time began here, all in seconds. */
  getMidnightForTimestamp(timestamp?: number): number {
    return moment(timestamp ? timestamp * 1000 : Date.now()).startOf('day').unix();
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
