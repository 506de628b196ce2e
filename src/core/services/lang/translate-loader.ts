import { Injectable } from '@angular/core';
import type { TranslateLoader } from '@ngx-translate/core';
import { defer, type Observable } from 'rxjs';
import type { CoreLangTable } from './types';

/** The app's own texts in a language. Rejects when there are none. */
export async function readLangFile(lang: string): Promise<CoreLangTable> {
  const response = await fetch(`./assets/lang/${lang}.json`);
  if (!response.ok) throw new Error(`No texts for the language ${lang}`);
  return (await response.json()) as CoreLangTable;
}

/** Loads the app's texts for the translation library. */
@Injectable({ providedIn: 'root' })
export class CoreTranslateLoader implements TranslateLoader {
  getTranslation(lang: string): Observable<CoreLangTable> {
    return defer(() => readLangFile(lang));
  }
}
