import { Zone } from '@/core/singletons';
import { type FormulaRenderer, loadRenderer } from './renderer';

const FORMULAS = '.filter_mathjaxloader_equation';

/** Typesets the formulas of texts. */
export class FormulaLoader {
  private language = '';
  private configured = false;

  /** @param lang The language in which the renderer talks, as it calls it itself. */
  configure({ lang }: { lang: string }): void {
    if (lang === this.language) return;
    this.language = lang;
    if (this.configured) this.setLocale();
  }

  async typeset(container: Element): Promise<void> {
    const formulas = Array.from(container.querySelectorAll(FORMULAS));
    if (!formulas.length) return;

    await Zone.runOutsideAngular(async () => { // it works in small portions, and nothing else on the page depends on them
      const renderer = await loadRenderer();
      if (!this.configured) this.setLocale();
      await typesetAll(renderer, formulas);
    });
  }

  /** Lets the renderer know its language. It starts with the first one. */
  private setLocale(): void {
    const renderer = window.MathJax;
    if (!renderer) return;
    renderer.Hub.Queue(() => renderer.Localization.setLocale(this.language));
    if (!this.configured) renderer.Hub.Configured();
    this.configured = true;
  }
}

function typesetAll({ Hub }: FormulaRenderer, formulas: Element[]): Promise<void> {
  const { processSectionDelay } = Hub;
  Hub.processSectionDelay = 0;
  for (const formula of formulas) Hub.Queue(['Typeset', Hub, formula], () => keepReferencesInPage(formula));
  return new Promise((resolve) => Hub.Queue(() => {
    Hub.processSectionDelay = processSectionDelay;
    resolve();
  }));
}

/** A picture of a formula is put together from parts in the page. They must be found there whatever the page's address becomes. */
function keepReferencesInPage(formula: Element): void {
  for (const use of formula.querySelectorAll('use')) {
    const reference = use.getAttribute('href') ?? use.getAttribute('xlink:href') ?? '';
    use.setAttribute('href', reference.slice(Math.max(reference.indexOf('#'), 0)));
  }
}
