import type { CoreInlineStyles } from '../types';

/** Where the hole in the darkened screen is: exactly over an element. */
export class CoreUserToursFocusLayout {
  readonly inlineStyles: CoreInlineStyles;

  constructor(focus: HTMLElement) {
    const { top, left, width, height } = focus.getBoundingClientRect();
    this.inlineStyles = { top: `${top}px`, left: `${left}px`, width: `${width}px`, height: `${height}px` };
  }
}
