/** What commands and environments mean, by their names. A formula can add others and change these. */
export type FormulaDefinitions = Record<string, { isUser?: boolean }>;

/** What the app uses of the formula renderer. */
export interface FormulaRenderer {
  Hub: {
    /** Milliseconds that it rests after each part of its work. */
    processSectionDelay: number;
    /** Runs functions one after the other. If one answers what `Typeset` does, the next one waits for the formula. */
    Queue(...calls: (() => void)[]): void;
    /** Lets it start. */
    Configured(): void;
    Typeset(element: Element): void;
  };
  Localization: { setLocale(language: string): void };
  InputJax: {
    TeX: {
      Definitions: {
        macros: FormulaDefinitions;
        environment: FormulaDefinitions;
        /** Commands for single characters. */
        mathchar0mi: object;
        mathchar0mo: object;
        mathchar7: object;
        delimiter: object;
      };
    };
  };
  Extension: { 'TeX/AMSmath': { labels: Record<string, unknown> } };
}

declare global {
  interface Window {
    MathJax?: FormulaRenderer;
  }
}

const FOLDER = 'assets/lib/mathjax';

/** The parts that the combined configuration file brings, and how they behave. */
const CONFIG = {
  extensions: ['Safe.js'],
  showMathMenu: false,
  errorSettings: { message: ['!'] },
  skipStartupTypeset: true,
  messageStyle: 'none',
};

let loading: Promise<FormulaRenderer> | undefined;

/** Loads the renderer when it is first needed. It doesn't start before `Configured` is called. */
export function loadRenderer(): Promise<FormulaRenderer> {
  return (loading ??= new Promise<FormulaRenderer>((resolve, reject) => {
    const config = document.createElement('script');
    const script = document.createElement('script');
    // MathJax 2.7.9 reads its settings from `window.MathJax`. An element with the id "MathJax" in a text would be taken
    // for them.
    window.MathJax = undefined;
    config.type = 'text/x-mathjax-config';
    config.text = `MathJax.Hub.Config(${JSON.stringify(CONFIG)});`;
    script.src = `${FOLDER}/MathJax.js?config=TeX-AMS-MML_SVG&delayStartupUntil=configured`;
    script.onload = () => resolve(window.MathJax!);
    script.onerror = () => reject(new Error('The formula renderer could not be loaded'));
    document.head.append(config, script);
  }).catch((error: unknown) => {
    // the next text with formulas tries to load it again
    loading = undefined;
    throw error;
  }));
}
