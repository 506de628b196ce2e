import { Injectable } from '@angular/core';
import type { TranslateLoader } from '@ngx-translate/core';
import { defer, type Observable } from 'rxjs';
import type { CoreLangTable } from './types';

/** The app's own texts in a language. Rejects when there are none. */
export async function readLangFile(lang: string): Promise<CoreLangTable> {
  const read = async (file: string): Promise<CoreLangTable> => {
    const response = await fetch(`./assets/${file}.json`);
    if (!response.ok) throw new Error(`No texts for the language ${lang}`);
    return (await response.json()) as CoreLangTable;
  };
  try {
    return await read(`lang/${lang}`);
  } catch (error) {
    // The school may have changed the file and made a mistake. English texts stand for all that are missing, so the app
    // has them a second time.
    if (lang !== 'en') throw error;
    console.error('The texts in assets/lang/en.json can’t be read.', error);
    return read('english');
  }
}

/** Loads the app's texts for the translation library. */
@Injectable({ providedIn: 'root' })
export class CoreTranslateLoader implements TranslateLoader {
  getTranslation(lang: string): Observable<CoreLangTable> {
    return defer(() => readLangFile(lang));
  }
}
