import { CoreDom } from '@/core/singletons/dom';
import { VerticalPoint } from './constants';

/** The scrolling content of a page, as component or as element. */
export interface ScrollableContent {
  getScrollElement(): Promise<HTMLElement>;
}

interface Dimension {
  size: 'Width' | 'Height';
  sides: [string, string];
}

const WIDTH: Dimension = { size: 'Width', sides: ['Left', 'Right'] };
const HEIGHT: Dimension = { size: 'Height', sides: ['Top', 'Bottom'] };

/**
 * The width of an element in pixels.
 *
 * @param innerMeasure Whether what is asked for is taken off instead of added.
 */
export function getElementWidth(element: HTMLElement, usePadding?: boolean, useMargin?: boolean, useBorder?: boolean, innerMeasure?: boolean): number {
  return measure(element, WIDTH, usePadding, useMargin, useBorder, innerMeasure);
}

/** Like `getElementWidth`. */
export function getElementHeight(element: HTMLElement, usePadding?: boolean, useMargin?: boolean, useBorder?: boolean, innerMeasure?: boolean): number {
  return measure(element, HEIGHT, usePadding, useMargin, useBorder, innerMeasure);
}

/**
 * How large an image is in itself, 0 for a broken one. Its own `naturalWidth` doesn't always say so: of a drawing on a page,
 * Safari tells there how large it is shown.
 */
export async function getImageSize({ src }: HTMLImageElement): Promise<{ width: number; height: number }> {
  const image = new Image();
  await new Promise((done) => {
    image.onload = image.onerror = done;
    image.src = src;
  });
  return { width: image.naturalWidth, height: image.naturalHeight };
}

/** A length of a computed style in pixels, 0 when it is none. */
export function getComputedStyleMeasure(style: CSSStyleDeclaration, name: string): number {
  return parseInt(style[name as 'width'], 10) || 0;
}

/**
 * Where an element stands in the scrolling part of its page.
 *
 * @param selector Finds the element in the container. Without it, the container is meant.
 */
export function getElementXY(container: HTMLElement, selector?: string, positionParentClass = 'inner-scroll'): [number, number] | null {
  const element = selector ? container.querySelector<HTMLElement>(selector) : container;
  const parent = element && closestAcrossShadows(element, `.${positionParentClass}`);
  if (!element || !parent) return null;
  const { x, y } = CoreDom.getRelativeElementPosition(element, parent);
  return [Math.ceil(x), Math.ceil(y)];
}

/** Whether a point of an element lies below or above what is visible of a scrolling element. */
export function isElementOutsideOfScreen(scrollElement: HTMLElement, element: HTMLElement, point = VerticalPoint.MID): boolean {
  const box = element.getBoundingClientRect();
  if (!box) return false;
  const position = { top: box.top, mid: Math.round((box.bottom + box.top) / 2), bottom: box.bottom }[point];
  return position > window.innerHeight || position < (scrollElement.getBoundingClientRect()?.top ?? 0);
}

export function getContentHeight(content: ScrollableContent): Promise<number> {
  return readScrollElement(content, 'clientHeight');
}

export function getScrollHeight(content: ScrollableContent): Promise<number> {
  return readScrollElement(content, 'scrollHeight');
}

export function getScrollTop(content: ScrollableContent): Promise<number> {
  return readScrollElement(content, 'scrollTop');
}

async function readScrollElement(content: ScrollableContent, name: 'clientHeight' | 'scrollHeight' | 'scrollTop'): Promise<number> {
  try {
    return (await content.getScrollElement())[name] || 0;
  } catch {
    return 0; // a content that has left the page has no measures
  }
}

function measure(element: HTMLElement, { size, sides }: Dimension, padding?: boolean, margin?: boolean, border?: boolean, inner?: boolean): number {
  const own = (): number => {
    const property = (element as unknown as Record<string, unknown>)[size.toLowerCase()]; // of images and the like
    return element[`offset${size}`] || (typeof property === 'number' && property) || element[`client${size}`] || 0;
  };

  const style = getComputedStyle(element);
  let length = own();
  if (length <= 0 && style.display === '') { // not attached to the page
    element.style.display = 'inline-block';
    length = own();
    element.style.display = '';
  }

  const around = sides.flatMap((side) => [
    padding && `padding${side}`,
    margin && `margin${side}`,
    border && `border${side}Width`,
  ]).reduce((sum, name) => sum + (name ? getComputedStyleMeasure(style, name) : 0), 0);
  return inner ? Math.max(0, length - around) : length + around;
}

/** The nearest element around this one that matches, also when it is part of the inside of another element. */
function closestAcrossShadows(element: Element, selector: string): HTMLElement | null {
  for (let node: Element | null = element; node; node = node.assignedSlot ?? node.parentElement) {
    if (node.matches(selector)) return node as HTMLElement;
  }
  return null;
}
