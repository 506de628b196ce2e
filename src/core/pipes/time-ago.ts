import { Pipe, type PipeTransform } from '@angular/core';
import moment from 'moment';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { readNumber } from './read-number';

/** How long ago a time was, as text. The time is in seconds. */
@Pipe({ name: 'coreTimeAgo', standalone: false })
export class CoreTimeAgoPipe implements PipeTransform {
  private readonly logger = CoreLogger.getInstance('CoreTimeAgoPipe');

  transform(value: string | number): string {
    const timestamp = readNumber(value, this.logger);
    return timestamp === undefined ? String(value) : Translate.instant('core.ago', { $a: timeSince(timestamp) });
  }
}

/**
 * The elapsed time, in the grammatical case that "ago" needs. In German, for example, that is "vor 3 Tagen", but "3
 * Tage" on its own.
 */
function timeSince(timestamp: number): string {
  const duration = moment.duration(-Math.abs(Date.now() - timestamp * 1000));
  const text = duration.humanize(true);
  const [before, after] = moment.localeData().pastFuture(-1, '\0').split('\0');
  const isFramed = after !== undefined && text.startsWith(before) && text.endsWith(after);
  return isFramed ? text.slice(before.length, text.length - after.length) : duration.humanize();
}
