import { Pipe, type PipeTransform } from '@angular/core';
import { CoreLang } from '@/core/services/lang';

/** A text in the singular or plural form that fits a number: "1 word", "2 words". */
@Pipe({ name: 'coreCount', standalone: false })
export class CoreCountPipe implements PipeTransform {
  /** @param params What the text needs besides the number. */
  transform(key: string, count: number, params?: Record<string, unknown>): string {
    return CoreLang.translateCount(key, count, params);
  }
}
