/*
 * Reads seconds from a number or a text and has `CoreTime` put them into words.
 */
import { Pipe, type PipeTransform } from '@angular/core';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreTime } from '@/core/singletons/time';
import { readNumber } from './read-number';

/** A duration in seconds, in words. */
@Pipe({ name: 'coreDuration', standalone: false })
export class CoreDurationPipe implements PipeTransform {
  private readonly logger = CoreLogger.getInstance('CoreDurationPipe');

  transform(value: string | number): string {
    // Text may go on after the number: "90 s" is read as 90, while "abc" is logged and shown
    // unchanged.
    const seconds = readNumber(value, this.logger);
    return seconds === undefined ? String(value) : CoreTime.formatTime(seconds);
  }
}
