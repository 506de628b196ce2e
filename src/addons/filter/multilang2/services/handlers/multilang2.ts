/*
 * Filters texts whose languages stand between tags in braces. The handler only fetches the
 * reader's preference and passes it on with the text; the choice itself is made by
 * `filterLanguageTags`.
 */
import { Injectable } from '@angular/core';
import { CoreFilterDefaultHandler } from '@/core/features/filter/services/handlers/default-filter';
import { CoreLang } from '@/core/services/lang';
import { filterLanguageTags } from '@/core/services/lang/multilang';
import { makeSingletonProxy } from '@/core/singletons';

/** Texts in several languages, each between tags in braces: keeps the one for the reader. */
@Injectable({ providedIn: 'root' })
export class AddonFilterMultilang2HandlerService extends CoreFilterDefaultHandler {
  override name = 'AddonFilterMultilang2Handler';
  override filterName = 'multilang2';

  /**
   * The preference is asked for with each text, and none is kept here.
   */
  override async filter(text: string): Promise<string> {
    return filterLanguageTags(text, await CoreLang.getLanguagePreference());
  }
}

export const AddonFilterMultilang2Handler = makeSingletonProxy(AddonFilterMultilang2HandlerService);
