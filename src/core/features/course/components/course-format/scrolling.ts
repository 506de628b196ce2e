import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';

/** Class of the elements that hold a section each. Their id is that of the section. */
const SECTION = 'core-course-module-list-wrapper';

/** A long section appears bit by bit. */
const ROW_INTERVAL = 50, ROW_TRIES = 40;

/** How long pictures and rows may take until they have their size, in milliseconds. */
const SETTLING_TIME = 2000;
const GESTURES = ['touchstart', 'wheel', 'mousedown', 'keydown'];

/** Scrolls to an activity, once it is there. */
export async function scrollToModule(container: HTMLElement, moduleId: number): Promise<void> {
  const selector = `#core-course-module-${moduleId}`;
  for (let tries = 0; !container.querySelector(selector) && tries < ROW_TRIES; tries++) await CoreUtils.wait(ROW_INTERVAL);
  scrollWhileSettling(container, () => void CoreDom.scrollToElement(container, selector, { addYAxis: -10, duration: 0 }));
}

/** Scrolls now, and again whenever the container grows, until the page has settled or the user takes over. */
export function scrollWhileSettling(container: HTMLElement, scroll: () => void): void {
  const observer = new ResizeObserver(() => Zone.run(scroll)); // it tells the size at the start, too
  observer.observe(container);
  const stop = (): void => observer.disconnect();
  for (const gesture of GESTURES) container.addEventListener(gesture, stop, { once: true, passive: true });
  setTimeout(stop, SETTLING_TIME);
}

export async function scrollToTop(container: HTMLElement): Promise<void> {
  await CoreDom.closest<HTMLIonContentElement>(container, 'ion-content')?.scrollToTop(0);
}

/** Id of the first section that is not scrolled away. */
export async function findTopSection(container: HTMLElement): Promise<number | undefined> {
  const scrollElement = await CoreDom.closest<HTMLIonContentElement>(container, 'ion-content')?.getScrollElement();
  const top = scrollElement?.getBoundingClientRect().top ?? 0;
  const section = Array.from(container.getElementsByClassName(SECTION)).find((element) => element.getBoundingClientRect().bottom >= top);
  return section && Number(section.id);
}
