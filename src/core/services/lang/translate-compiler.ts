import { Injectable } from '@angular/core';
import type { TranslateCompiler, TranslationObject } from '@ngx-translate/core';
import { CoreUrlUtils } from '@/core/services/url-utils';

/** Puts this app's name in the place of the platform's into every text of the catalogue. */
@Injectable({ providedIn: 'root' })
export class CustomTranslateCompiler implements TranslateCompiler {
  static readonly ORIGINAL_BRAND = 'Kestro';
  static readonly CUSTOM_BRAND = 'Corvana';

  /** Keys of texts that mean the platform itself. */
  static readonly EXCLUDED_KEYS: readonly string[] = [];

  private readonly pattern = new RegExp(`\\b(?:(a)(\\s+))?${CustomTranslateCompiler.ORIGINAL_BRAND}\\b`, 'gi');

  compile(value: string): string {
    return value.replace(this.pattern, (_, article?: string, blank?: string) => {
      if (article === 'a') return `an ${CustomTranslateCompiler.CUSTOM_BRAND}`;
      return `${article ?? ''}${blank ?? ''}${CustomTranslateCompiler.CUSTOM_BRAND}`;
    });
  }

  /** Changes the table itself. Texts with an address stay as they are, for the address to go on working. */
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
