import type { CoreInlineStyles } from '../types';
import { measureOnScreen } from './screen-area';

/** Where the hole in the darkened screen is: exactly over an element, with its corners. */
export class CoreUserToursFocusLayout {
  readonly inlineStyles: CoreInlineStyles;

  constructor(focus: HTMLElement) {
    const { area } = measureOnScreen(focus);
    const { borderRadius } = getComputedStyle(focus);
    this.inlineStyles = { ...Object.fromEntries(Object.entries(area).map(([name, value]) => [name, `${value}px`])), borderRadius };
  }
}
