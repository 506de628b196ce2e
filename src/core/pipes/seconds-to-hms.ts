import { Pipe, type PipeTransform } from '@angular/core';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreLogger } from '@/core/singletons/logger';
import { readNumber } from './read-number';

/** Seconds as hours, minutes and seconds: "01:02:05". */
@Pipe({ name: 'coreSecondsToHMS', standalone: false })
export class CoreSecondsToHMSPipe implements PipeTransform {
  private readonly logger = CoreLogger.getInstance('CoreSecondsToHMSPipe');

  /** @param showHours If false, the hours are left out, and only minutes and seconds are shown. */
  transform(value?: string | number | null, showHours = true): string {
    const number = value ? readNumber(value, this.logger) : 0;
    if (number === undefined) return String(value);

    const seconds = Math.max(0, Math.floor(number));
    const units = [Math.floor(seconds / 60) % 60, seconds % 60];
    if (showHours) units.unshift(Math.floor(seconds / 3600));
    return units.map((unit) => CoreTextUtils.twoDigits(unit)).join(':');
  }
}
