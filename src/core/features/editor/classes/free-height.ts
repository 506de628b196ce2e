import { CoreDomUtils } from '@/core/services/dom-utils';

/** How much of the page's content is left over below everything in it, in pixels; negative when it scrolls. */
export async function getFreeHeight(element: HTMLElement): Promise<number> {
  const content = element.closest('ion-content');
  return content ? await CoreDomUtils.getContentHeight(content) - heightOf(content) : 0;
}

function heightOf(container: Element): number {
  const children = Array.from(container.children).filter((child): child is HTMLElement =>
    child instanceof HTMLElement && child.slot !== 'fixed' && !child.classList.contains('core-loading-container'));
  const height = children.reduce((total, { offsetHeight }) => total + offsetHeight, 0);
  return height || !children.length ? height : heightOf(children[0]); // elements that only hold others may have no box
}
