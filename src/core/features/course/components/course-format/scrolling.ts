import { CoreUtils } from '@/core/services/utils';
import { CoreDom } from '@/core/singletons/dom';
import { scrollWhileSettling } from '@/core/singletons/dom/scroll-while-settling';

/** Class of the elements for the sections. The id of each element is that of its section. */
const SECTION = 'core-course-module-list-wrapper';

/** Long sections are drawn in parts. This is the time between two attempts to find an activity, in milliseconds. */
const ROW_INTERVAL = 50;
const ROW_TRIES = 40;

/** Scrolls to an activity as soon as it is drawn. */
export async function scrollToModule(container: HTMLElement, moduleId: number): Promise<void> {
  const selector = `#core-course-module-${moduleId}`;
  for (let tries = 0; !container.querySelector(selector) && tries < ROW_TRIES; tries++)
    await CoreUtils.wait(ROW_INTERVAL);
  scrollWhileSettling(
    container,
    () => void CoreDom.scrollToElement(container, selector, { addYAxis: -10, duration: 0 }),
  );
}

export async function scrollToTop(container: HTMLElement): Promise<void> {
  await CoreDom.closest<HTMLIonContentElement>(container, 'ion-content')?.scrollToTop(0);
}

/** Id of the first section that is at least partly visible. */
export async function findTopSection(container: HTMLElement): Promise<number | undefined> {
  const scrollElement = await CoreDom.closest<HTMLIonContentElement>(container, 'ion-content')?.getScrollElement();
  const top = scrollElement?.getBoundingClientRect().top ?? 0;
  const section = Array.from(container.getElementsByClassName(SECTION)).find(
    (element) => element.getBoundingClientRect().bottom >= top,
  );
  return section && Number(section.id);
}
