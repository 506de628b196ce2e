import { Pipe, type PipeTransform } from '@angular/core';
import { CoreTimeUtils } from '@/core/services/time-utils';

/** Formats a time in milliseconds as a date in the user's language. */
@Pipe({ name: 'coreFormatDate', standalone: false })
export class CoreFormatDatePipe implements PipeTransform {
  /**
   * @param format Name of a format, such as "strftimetime". By default, the full date with the time.
   * @param convert False when the format is one of the date library (moment), such as "LLL".
   */
  transform(timestamp: string | number, format?: string, convert?: boolean): string {
    const key = format?.startsWith('strf') ? `core.${format}` : format || undefined;
    return CoreTimeUtils.userDate(Number(timestamp), key, convert);
  }
}
