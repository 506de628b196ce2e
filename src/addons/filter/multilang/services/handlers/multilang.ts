import { Injectable } from '@angular/core';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreFilterDefaultHandler } from '@/core/features/filter/services/handlers/default-filter';
import type { CoreFilterFormatTextOptions } from '@/core/features/filter/types';
import { CoreLang } from '@/core/services/lang';
import { filterLanguageElements } from '@/core/services/lang/multilang';
import { makeSingletonProxy } from '@/core/singletons';

/** Texts in several languages, each in an element of its own: keeps the one for the reader. */
@Injectable({ providedIn: 'root' })
export class AddonFilterMultilangHandlerService extends CoreFilterDefaultHandler {
  override name = 'AddonFilterMultilangHandler';
  override filterName = 'multilang';

  override async filter(text: string): Promise<string> {
    return filterLanguageElements(text, await CoreLang.getLanguagePreference());
  }

  override shouldBeApplied(options: CoreFilterFormatTextOptions, site?: CoreSite): boolean {
    // since 3.7, sites choose the language themselves
    return !!options.wsNotFiltered || (!!site && !site.isVersionGreaterEqualThan('3.7'));
  }
}

export const AddonFilterMultilangHandler = makeSingletonProxy(AddonFilterMultilangHandlerService);
