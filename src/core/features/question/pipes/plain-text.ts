import { Pipe, type PipeTransform } from '@angular/core';
import { CoreTextUtils } from '@/core/services/text-utils';

/** The plain text of HTML, for lists whose options can't show more. */
@Pipe({ name: 'coreQuestionPlainText', standalone: false })
export class CoreQuestionPlainTextPipe implements PipeTransform {
  transform(html: string): string {
    return CoreTextUtils.cleanTags(html, { singleLine: true });
  }
}
