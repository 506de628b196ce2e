import { Zone } from '@/core/singletons';

/** How long pictures and rows may take to get their size, in milliseconds. */
const SETTLING_TIME = 2000;
const GESTURES = ['touchstart', 'wheel', 'mousedown', 'keydown'];

/** Scrolls now, and again whenever the container grows, until the page has settled or the user takes over. */
export function scrollWhileSettling(container: HTMLElement, scroll: () => void): void {
  // also calls back at the start, when nothing has grown yet
  const observer = new ResizeObserver(() => Zone.run(scroll));
  observer.observe(container);
  const stop = (): void => observer.disconnect();
  for (const gesture of GESTURES) container.addEventListener(gesture, stop, { once: true, passive: true });
  setTimeout(stop, SETTLING_TIME);
}
