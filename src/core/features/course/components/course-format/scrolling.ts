import { Zone } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { scrollWhileSettling } from '@/core/singletons/dom/scroll-while-settling';

/** Class of the elements for the sections. The id of each element is that of its section. */
const SECTION = 'core-course-module-list-wrapper';

/** How long to wait for an activity, as long sections are drawn in parts. In milliseconds. */
const ROW_PATIENCE = 2000;

/** Scrolls to an activity before anybody sees it somewhere else, as a finger would then miss what it is going to tap. */
export function scrollToModule(container: HTMLElement, moduleId: number): void {
  const selector = `#core-course-module-${moduleId}`;
  const scroll = (): void =>
    scrollWhileSettling(container, () => CoreDom.scrollToElement(container, selector, { addYAxis: -10, duration: 0 }));
  if (container.querySelector(selector)) return scroll();

  Zone.runOutsideAngular(() => {
    const observer = new MutationObserver(() => {
      if (!container.querySelector(selector)) return;
      observer.disconnect();
      scroll();
    });
    observer.observe(container, { childList: true, subtree: true });
    setTimeout(() => observer.disconnect(), ROW_PATIENCE);
  });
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
