import { Pipe, type PipeTransform } from '@angular/core';
import { CoreTextUtils } from '@/core/services/text-utils';

/**
 * Turns HTML into plain text, for use in attributes. Otherwise, screen readers would read "&amp;" and the like letter
 * by letter.
 */
@Pipe({ name: 'corePlainText', standalone: false })
export class CorePlainTextPipe implements PipeTransform {
  transform(html?: string | null): string {
    return CoreTextUtils.cleanTags(html, { singleLine: true, trim: true });
  }
}
