/*
 * Passes the number at the start of a value to `bytesToSize`; where there is none, the value
 * itself is shown.
 */
import { Pipe, type PipeTransform } from '@angular/core';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreLogger } from '@/core/singletons/logger';
import { readNumber } from './read-number';

/** A size in bytes, readable. */
@Pipe({ name: 'coreBytesToSize', standalone: false })
export class CoreBytesToSizePipe implements PipeTransform {
  private readonly logger = CoreLogger.getInstance('CoreBytesToSizePipe');

  transform(value: string | number): string {
    const bytes = readNumber(value, this.logger);
    // Compares with undefined, so that 0 is still formatted as a size.
    return bytes === undefined ? String(value) : CoreTextUtils.bytesToSize(bytes);
  }
}
