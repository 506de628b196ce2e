import { Pipe, type PipeTransform } from '@angular/core';
import { CoreTextUtils } from '@/core/services/text-utils';

/** The text of HTML, for attributes: a screen reader would spell out what stands there for a "&". */
@Pipe({ name: 'corePlainText', standalone: false })
export class CorePlainTextPipe implements PipeTransform {
  transform(html?: string | null): string {
    return CoreTextUtils.cleanTags(html, { singleLine: true, trim: true });
  }
}
