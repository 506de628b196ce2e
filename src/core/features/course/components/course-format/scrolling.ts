import { CoreUtils } from '@/core/services/utils';
import { CoreDom } from '@/core/singletons/dom';
import { scrollWhileSettling } from '@/core/singletons/dom/scroll-while-settling';

/** Class of the elements that hold a section each. Their id is that of the section. */
const SECTION = 'core-course-module-list-wrapper';

/** A long section appears bit by bit. */
const ROW_INTERVAL = 50;
const ROW_TRIES = 40;

/** Scrolls to an activity, once it is there. */
export async function scrollToModule(container: HTMLElement, moduleId: number): Promise<void> {
  const selector = `#core-course-module-${moduleId}`;
  for (let tries = 0; !container.querySelector(selector) && tries < ROW_TRIES; tries++) await CoreUtils.wait(ROW_INTERVAL);
  scrollWhileSettling(container, () => void CoreDom.scrollToElement(container, selector, { addYAxis: -10, duration: 0 }));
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
