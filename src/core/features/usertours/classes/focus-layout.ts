import type { CoreInlineStyles } from '../types';
import { measureOnScreen } from './screen-area';

/** The position of the hole in the darkened screen. It has the place and the corners of the explained element. */
export class CoreUserToursFocusLayout {
  readonly inlineStyles: CoreInlineStyles;

  constructor(focus: HTMLElement) {
    const { area } = measureOnScreen(focus);
    const { borderRadius } = getComputedStyle(focus);
    this.inlineStyles = {
      ...Object.fromEntries(Object.entries(area).map(([name, value]) => [name, `${value}px`])),
      borderRadius,
    };
  }
}
