import { countEnds } from '@/core/services/dom-utils/ended-texts';
import { Zone } from '@/core/singletons';
import { type FormulaDefinitions, type FormulaRenderer, loadRenderer } from './renderer';

const FORMULAS = '.filter_mathjaxloader_equation';
const LABEL = /\\label\s*\{([^{}]*)\}/g;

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

    // MathJax 2.7.9 works in many small timeouts. Within Angular's zone, each of them would check the whole page,
    // though nothing on it depends on them.
    await Zone.runOutsideAngular(async () => {
      const renderer = await loadRenderer();
      if (!this.configured) this.setLocale();
      await typesetAll(renderer, formulas);
    });
  }

  /** Tells the renderer its language. This only has an effect before the renderer starts. */
  private setLocale(): void {
    const renderer = window.MathJax;
    if (!renderer) return;
    renderer.Hub.Queue(() => renderer.Localization.setLocale(this.language));
    if (!this.configured) renderer.Hub.Configured();
    this.configured = true;
  }
}

function typesetAll(renderer: FormulaRenderer, formulas: Element[]): Promise<void> {
  const { Hub } = renderer;
  const { processSectionDelay } = Hub;
  Hub.processSectionDelay = 0;
  let restoreCommands: () => void;
  Hub.Queue(() => {
    forgetLabels(renderer, formulas);
    restoreCommands = rememberCommands(renderer);
  });
  for (const formula of formulas)
    // a formula with which the app has ended twice stays as it was written; once may be due to a text beside it
    Hub.Queue(
      () => (countEnds(formula.innerHTML) > 1 ? undefined : Hub.Typeset(formula)),
      () => {
        keepReferencesInPage(formula);
        // the renderer follows its links by itself, and not the way of the app
        formula.querySelectorAll('a').forEach((link) => (link.onclick = null));
      },
    );
  return new Promise((resolve) =>
    Hub.Queue(() => {
      Hub.processSectionDelay = processSectionDelay;
      restoreCommands();
      resolve();
    }),
  );
}

/**
 * MathJax 2.7.9 refuses a label that another formula had before. Without this, a formula with a label would only be drawn
 * the first time that its text is shown.
 */
function forgetLabels({ Extension }: FormulaRenderer, formulas: Element[]): void {
  const { labels } = Extension['TeX/AMSmath'];
  for (const { textContent } of formulas) {
    for (const [, label] of textContent.matchAll(LABEL)) delete labels[label];
  }
}

/**
 * A formula can change what a command means, and MathJax 2.7.9 keeps that as long as the app runs: with "\def\times{+}",
 * one post would change the exercises of all courses. Commands that texts have added are kept, as other texts may use
 * them.
 *
 * @returns Gives the renderer's own commands their meaning back.
 */
function rememberCommands({ InputJax }: FormulaRenderer): () => void {
  const { macros, environment, mathchar0mi, mathchar0mo, mathchar7, delimiter } = InputJax.TeX.Definitions;
  const isCharacter = (name: string): boolean =>
    [mathchar0mi, mathchar0mo, mathchar7].some((names) => Object.hasOwn(names, name)) ||
    Object.hasOwn(delimiter, `\\${name}`);
  const restorers = [macros, environment].map((definitions) => restorer(definitions, isCharacter));
  return () => restorers.forEach((restore) => restore());
}

function restorer(definitions: FormulaDefinitions, isCharacter: (name: string) => boolean): () => void {
  const before = { ...definitions };
  return () => {
    for (const [name, { isUser }] of Object.entries(definitions)) {
      if (!isUser) continue;
      if (Object.hasOwn(before, name) && !before[name].isUser) definitions[name] = before[name];
      else if (isCharacter(name)) delete definitions[name];
    }
  };
}

/**
 * MathJax 2.7.9 draws a formula from shapes that are defined elsewhere in the page, and refers to them by the page's
 * full address. When the user goes on and that address changes, they would no longer be found. So only the part after
 * "#" is kept.
 */
function keepReferencesInPage(formula: Element): void {
  for (const use of formula.querySelectorAll('use')) {
    const reference = use.getAttribute('href') ?? use.getAttribute('xlink:href') ?? '';
    use.setAttribute('href', reference.slice(Math.max(reference.indexOf('#'), 0)));
  }
}
