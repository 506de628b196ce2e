import { Injectable } from '@angular/core';
import type { TranslateCompiler, TranslationObject } from '@ngx-translate/core';
import { CoreUrlUtils } from '@/core/services/url-utils';

/** Replaces the name of the platform by that of this app, in all texts. */
@Injectable({ providedIn: 'root' })
export class CustomTranslateCompiler implements TranslateCompiler {
  static readonly ORIGINAL_BRAND = 'Kestro';
  static readonly CUSTOM_BRAND = 'Corvana';

  /** Keys of texts that mean the platform itself, and are not changed. */
  static readonly EXCLUDED_KEYS: readonly string[] = [];

  private readonly pattern = new RegExp(`\\b(?:(a)(\\s+))?${CustomTranslateCompiler.ORIGINAL_BRAND}\\b`, 'gi');

  compile(value: string): string {
    return value.replace(this.pattern, (_, article?: string, blank?: string) => {
      if (article === 'a') return `an ${CustomTranslateCompiler.CUSTOM_BRAND}`;
      return `${article ?? ''}${blank ?? ''}${CustomTranslateCompiler.CUSTOM_BRAND}`;
    });
  }

  /** Changes the given object. Texts with an address are not changed, as the address would not work any more. */
  compileTranslations<Table extends TranslationObject>(translations: Table): Table {
    const table: TranslationObject = translations;
    for (const [key, text] of Object.entries(table)) {
      if (typeof text !== 'string' || CustomTranslateCompiler.EXCLUDED_KEYS.includes(key)) continue;
      const compiled = this.compile(text);
      if (compiled !== text && !CoreUrlUtils.stringContainsUrl(text)) table[key] = compiled;
    }
    return translations;
  }
}
