import { Pipe, type PipeTransform } from '@angular/core';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreLogger } from '@/core/singletons/logger';
import { readNumber } from './read-number';

/** Larger numbers are taken for milliseconds. */
const MAX_SECONDS = 100000000000;

/** A moment in seconds or milliseconds, as a short date with its time. */
@Pipe({ name: 'coreToLocaleString', standalone: false })
export class CoreToLocaleStringPipe implements PipeTransform {
  private readonly logger = CoreLogger.getInstance('CoreToLocaleStringPipe');

  transform(value: string | number): string {
    const timestamp = readNumber(value, this.logger);
    if (timestamp === undefined) return String(value);
    if (timestamp < 0) return '';
    return CoreTimeUtils.userDate(timestamp < MAX_SECONDS ? timestamp * 1000 : timestamp, 'core.strftimedatetimeshort');
  }
}
