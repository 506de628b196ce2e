import { Zone } from '@/core/singletons';

/** How long pictures and rows may take to get their size, in milliseconds. */
const SETTLING_TIME = 2000;
const GESTURES = ['touchstart', 'wheel', 'mousedown', 'keydown'];

/**
 * Sent by a container that the app has just scrolled, and not the user. What moves while the user scrolls must not move
 * now, as a finger may be on its way to it.
 */
export const SCROLLED_BY_APP = 'coreScrolledByApp';

/** Scrolls now, and again whenever the container grows, until the page has settled or the user takes over. */
export function scrollWhileSettling(container: HTMLElement, scroll: () => unknown): void {
  const scrollAndTell = async (): Promise<void> => {
    await scroll();
    container.dispatchEvent(new Event(SCROLLED_BY_APP, { bubbles: true }));
  };
  // also calls back at the start, when nothing has grown yet
  const observer = new ResizeObserver(() => void Zone.run(scrollAndTell));
  observer.observe(container);
  const stop = (): void => observer.disconnect();
  for (const gesture of GESTURES) container.addEventListener(gesture, stop, { once: true, passive: true });
  setTimeout(stop, SETTLING_TIME);
}
