/*
 * Calculates where an explanation goes beside an element, and where its arrow goes within the
 * explanation. The constructor does all the work once, from the current measurements, so a new
 * instance is needed whenever the element moves. `toEdge` first turns the side into a physical
 * edge, which decides the axis on which the alignment then works.
 */
import { CorePlatform } from '@/core/services/platform';
import { CoreMath } from '@/core/singletons/math';
import type { CoreInlineStyles, CoreUserTourAlignment, CoreUserTourSide } from '../types';
import { measureOnScreen } from './screen-area';

type Edge = 'top' | 'right' | 'bottom' | 'left';

const OPPOSITE: Record<Edge, Edge> = { top: 'bottom', right: 'left', bottom: 'top', left: 'right' };

/** In pixels. */
const MAX_WIDTH = 400;
const ARROW_SIZE = 10;
const SCREEN_MARGIN = 8;

/** The position of an explanation and its arrow beside the explained element. */
export class CoreUserToursPopoverLayout {
  readonly wrapperInlineStyles: CoreInlineStyles;
  readonly wrapperArrowInlineStyles: CoreInlineStyles;
  readonly wrapperStyles: { transform: string };

  constructor(focus: HTMLElement, side: CoreUserTourSide, alignment: CoreUserTourAlignment) {
    const { area, screen } = measureOnScreen(focus);
    const right = area.left + area.width;
    const bottom = area.top + area.height;
    const edge = toEdge(side);
    const isBeside = edge === 'left' || edge === 'right';

    // The position is set by the edge that is next to the element, so that the distance stays the same whatever the
    // size of the text.
    const distances: Record<Edge, number> = {
      top: screen.height - area.top,
      bottom,
      left: screen.width - area.left,
      right,
    };
    // With the popover to the right of an element that ends at 64, this gives `left: 74px`.
    const position: CoreInlineStyles = { [OPPOSITE[edge]]: `${distances[edge] + ARROW_SIZE}px` };
    // Only the border on the popover's side gets a colour, so the triangle points to the element.
    const arrow: CoreInlineStyles = {
      [OPPOSITE[edge]]: `${-2 * ARROW_SIZE}px`,
      [`border-${edge}-color`]: 'var(--popover-background)',
    };

    let transform = '';
    if (!isBeside) {
      const width = Math.min(screen.width * 0.7, MAX_WIDTH);
      const middle = area.left + area.width / 2;
      const wanted =
        alignment === 'center' ? middle - width / 2 : toEdge(alignment) === 'left' ? area.left : right - width;
      // On a screen of 400, the width is 280. An element with its middle at 360 would put a
      // centred popover at 220, but it is held at 112, and the arrow moves to 238 to keep pointing
      // at the middle.
      const left = CoreMath.clamp(wanted, SCREEN_MARGIN, screen.width - width - SCREEN_MARGIN);
      position['left'] = `${left}px`;
      arrow['left'] = `${middle - left - ARROW_SIZE}px`;
    } else if (alignment === 'center') {
      position['top'] = `${area.top + area.height / 2}px`;
      arrow['top'] = `calc(50% - ${ARROW_SIZE}px)`;
      transform = 'translateY(-50%)';
    } else {
      const isTop = alignment === 'start';
      position[isTop ? 'top' : 'bottom'] = `${isTop ? area.top : screen.height - bottom}px`;
      // Measured from the edge that the popover shares with the element: a height of 44 gives
      // 12px.
      arrow[isTop ? 'top' : 'bottom'] = `${area.height / 2 - ARROW_SIZE}px`;
    }

    this.wrapperInlineStyles = { ...position, transform };
    this.wrapperArrowInlineStyles = arrow;
    this.wrapperStyles = { transform };
  }
}

/** "start" and "end" depend on the direction in which the language is written. */
function toEdge(side: 'top' | 'bottom' | 'start' | 'end'): Edge {
  if (side === 'top' || side === 'bottom') return side;
  return (side === 'start') === CorePlatform.isRTL ? 'right' : 'left';
}
