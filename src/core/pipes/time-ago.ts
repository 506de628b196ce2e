import { Pipe, type PipeTransform } from '@angular/core';
import moment from 'moment';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { readNumber } from './read-number';

/** How long ago a moment was, in words. The moment is in seconds. */
@Pipe({ name: 'coreTimeAgo', standalone: false })
export class CoreTimeAgoPipe implements PipeTransform {
  private readonly logger = CoreLogger.getInstance('CoreTimeAgoPipe');

  transform(value: string | number): string {
    const timestamp = readNumber(value, this.logger);
    return timestamp === undefined ? String(value) : Translate.instant('core.ago', { $a: moment(timestamp * 1000).fromNow(true) });
  }
}
