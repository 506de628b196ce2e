/*
 * Prepares formulas in the text and then has them drawn in the page. For texts that the site
 * hasn't marked, filter wraps the formulas and puts an element with the renderer's class around
 * the whole text. Later handleHtml passes the language and the container to the FormulaLoader,
 * which looks for that class.
 */
import { Injectable } from '@angular/core';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreFilterDefaultHandler } from '@/core/features/filter/services/handlers/default-filter';
import type { CoreFilterFormatTextOptions, CoreFilterRecord } from '@/core/features/filter/types';
import { CoreLang } from '@/core/services/lang';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { FormulaLoader } from '../../classes/formula-loader';
import { toRendererLanguage } from '../../classes/languages';
import { wrapFormulas } from '../../classes/wrap-formulas';

declare global {
  interface Window {
    /** What scripts of sites know by the names that it has on the sites' own pages. */
    Kestro?: { filter_mathjaxloader?: FormulaLoader };
  }
}

/** Formulas. */
@Injectable({ providedIn: 'root' })
export class AddonFilterMathJaxLoaderHandlerService extends CoreFilterDefaultHandler {
  override name = 'AddonFilterMathJaxLoaderHandler';
  override filterName = 'mathjaxloader';

  /**
   * A loader that is already there is used again, so scripts and this handler share one language
   * and one state.
   */
  private readonly loader = ((window.Kestro ??= {}).filter_mathjaxloader ??= new FormulaLoader());

  override async filter(
    text: string,
    _filter: CoreFilterRecord,
    { wsNotFiltered }: CoreFilterFormatTextOptions,
    siteId?: string,
  ): Promise<string> {
    const site = await CoreSites.getSite(siteId);
    // since 3.7, sites mark the formulas themselves
    if (!wsNotFiltered && site.isVersionGreaterEqualThan('3.7')) return text;
    // A second wrapper around a marked text would nest the elements that the loader looks for.
    if (text.includes('class="filter_mathjaxloader_equation"')) return text;

    const wrapped = wrapFormulas(text);
    // An unchanged text has no complete formula, and without the class the renderer isn't loaded
    // for it.
    return wrapped === text ? text : `<span class="filter_mathjaxloader_equation">${wrapped}</span>`;
  }

  override async handleHtml(container: HTMLElement): Promise<void> {
    // Asked anew for each text, and before typeset, as the language must be set before the
    // renderer starts.
    this.loader.configure({ lang: this.mapLanguage(await CoreLang.getCurrentLanguage()) });
    await this.loader.typeset(container);
  }

  override shouldBeApplied(_options: CoreFilterFormatTextOptions, site?: CoreSite): boolean {
    return !!site && CoreSites.isCurrentSite(site);
  }

  /** What the renderer calls a language of the app. */
  mapLanguage(language: string): string {
    return toRendererLanguage(language, CoreLang.getDefaultLanguage());
  }
}

export const AddonFilterMathJaxLoaderHandler = makeSingletonProxy(AddonFilterMathJaxLoaderHandlerService);
