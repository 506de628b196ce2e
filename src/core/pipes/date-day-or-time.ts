import { Pipe, type PipeTransform } from '@angular/core';
import moment from 'moment';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { readNumber } from './read-number';

/**
 * Formats a time in seconds: today, only the time of day; in the last week, the day of the week; otherwise the date.
 * Not pure, as the same time is told in another way on the next day.
 */
@Pipe({ name: 'coreDateDayOrTime', standalone: false, pure: false })
export class CoreDateDayOrTimePipe implements PipeTransform {
  private readonly logger = CoreLogger.getInstance('CoreDateDayOrTimePipe');
  private known?: { value: string | number; day: string; text: string };

  transform(value: string | number): string {
    const day = new Date().toDateString();
    if (this.known?.value !== value || this.known.day !== day) this.known = { value, day, text: this.format(value) };
    return this.known.text;
  }

  private format(value: string | number): string {
    const timestamp = readNumber(value, this.logger);
    if (timestamp === undefined) return String(value);

    const lastWeek = Translate.instant('core.dflastweekdate');
    return moment(timestamp * 1000).calendar(null, {
      sameDay: CoreTimeUtils.convertPHPToMoment(Translate.instant('core.strftimetime')),
      lastDay: lastWeek,
      lastWeek,
      sameElse: CoreTimeUtils.convertPHPToMoment(Translate.instant('core.strftimedatefullshort')),
    });
  }
}
