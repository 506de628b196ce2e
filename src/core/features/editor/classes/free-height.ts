import { CoreDomUtils } from '@/core/services/dom-utils';

/** The height in pixels that is free below the last element of the page. Negative when the page has to be scrolled. */
export async function getFreeHeight(element: HTMLElement): Promise<number> {
  const content = element.closest('ion-content');
  return content ? (await CoreDomUtils.getContentHeight(content)) - heightOf(content) : 0;
}

function heightOf(container: Element): number {
  const children = Array.from(container.children).filter(
    (child): child is HTMLElement =>
      child instanceof HTMLElement && child.slot !== 'fixed' && !child.classList.contains('core-loading-container'),
  );
  const height = children.reduce((total, { offsetHeight }) => total + offsetHeight, 0);
  // some elements only hold others and have no height themselves
  return height || !children.length ? height : heightOf(children[0]);
}
