import { Zone } from '@/core/singletons';

/** How long pictures and rows may take to get their size, in milliseconds. */
const SETTLING_TIME = 2000;
const GESTURES = ['touchstart', 'wheel', 'mousedown', 'keydown'];

/**
 * Sent by a container when its content has scrolled by itself, and not by the user. What moves while the user scrolls
 * must not move now, as a finger may be on its way to it.
 */
export const SCROLLED_BY_APP = 'coreScrolledByApp';

/** Scrolls now, and again whenever the container grows, until the page has settled or the user takes over. */
export function scrollWhileSettling(container: HTMLElement, scroll: () => unknown): void {
  // also calls back at the start, when nothing has grown yet
  const observer = new ResizeObserver(() => void Zone.run(scroll));
  observer.observe(container);
  setTimeout(() => observer.disconnect(), SETTLING_TIME);

  const content = container.closest('ion-content') ?? container;
  // The browser scrolls as well, when something above grows. In the capture phase, as others listen for the same event.
  const tell = (): void => void container.dispatchEvent(new Event(SCROLLED_BY_APP, { bubbles: true }));
  content.addEventListener('ionScroll', tell, { capture: true });
  const stop = (): void => {
    observer.disconnect();
    content.removeEventListener('ionScroll', tell, { capture: true });
  };
  for (const gesture of GESTURES) content.addEventListener(gesture, stop, { once: true, passive: true });
}
