import { CoreDom } from '@/core/singletons/dom';

/** How near the edge of the page is, in pixels, and how fast the page then scrolls for each frame. */
const EDGE = 72;
const SPEED = 8;

/** Scrolls the page around an element while something is held near its upper or lower edge. Tell it where that is. */
export function scrollAtEdges(element: HTMLElement, signal: AbortSignal): (y: number) => void {
  let step = 0,
    frame = 0,
    page: HTMLElement | undefined;
  void CoreDom.closest<HTMLIonContentElement>(element, 'ion-content')
    ?.getScrollElement()
    .then((found) => {
      page = found;
    });

  const scroll = (): void => {
    page?.scrollBy({ top: step, behavior: 'instant' });
    frame = requestAnimationFrame(scroll);
  };
  frame = requestAnimationFrame(scroll);
  signal.addEventListener('abort', () => cancelAnimationFrame(frame));

  return (y) => {
    const { top, bottom } = page?.getBoundingClientRect() ?? { top: 0, bottom: window.innerHeight };
    step = y < top + EDGE ? -SPEED : y > bottom - EDGE ? SPEED : 0;
  };
}
