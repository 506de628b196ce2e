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
 * @param innerMeasure Whether the padding, border and so on are subtracted and not added.
 */
export function getElementWidth(
  element: HTMLElement,
  usePadding?: boolean,
  useMargin?: boolean,
  useBorder?: boolean,
  innerMeasure?: boolean,
): number {
  return measure(element, WIDTH, usePadding, useMargin, useBorder, innerMeasure);
}

/** Like `getElementWidth`. */
export function getElementHeight(
  element: HTMLElement,
  usePadding?: boolean,
  useMargin?: boolean,
  useBorder?: boolean,
  innerMeasure?: boolean,
): number {
  return measure(element, HEIGHT, usePadding, useMargin, useBorder, innerMeasure);
}

/**
 * The original size of an image; 0 when it is broken. `naturalWidth` isn't enough: for an SVG image in the page, Safari
 * answers the size in which it is shown.
 */
export async function getImageSize({ src }: HTMLImageElement): Promise<{ width: number; height: number }> {
  const image = new Image();
  await new Promise((done) => {
    image.onload = image.onerror = done;
    image.src = src;
  });
  return { width: image.naturalWidth, height: image.naturalHeight };
}

/** A length in computed styles, in pixels. 0 when it isn't a length. */
export function getComputedStyleMeasure(style: CSSStyleDeclaration, name: string): number {
  return parseInt(style[name as 'width'], 10) || 0;
}

/**
 * The position of an element in the scrolling content of its page.
 *
 * @param selector Selects the element inside the container. Without it, the position of the container is answered.
 */
export function getElementXY(
  container: HTMLElement,
  selector?: string,
  positionParentClass = 'inner-scroll',
): [number, number] | null {
  const element = selector ? container.querySelector<HTMLElement>(selector) : container;
  const parent = element && closestAcrossShadows(element, `.${positionParentClass}`);
  if (!element || !parent) return null;
  const { x, y } = CoreDom.getRelativeElementPosition(element, parent);
  return [Math.ceil(x), Math.ceil(y)];
}

/** Whether a point of an element is above or below the visible part of a scrolling element. */
export function isElementOutsideOfScreen(
  scrollElement: HTMLElement,
  element: HTMLElement,
  point = VerticalPoint.MID,
): boolean {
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

async function readScrollElement(
  content: ScrollableContent,
  name: 'clientHeight' | 'scrollHeight' | 'scrollTop',
): Promise<number> {
  try {
    return (await content.getScrollElement())[name] || 0;
  } catch {
    // the content may have been removed from the page
    return 0;
  }
}

function measure(
  element: HTMLElement,
  { size, sides }: Dimension,
  padding?: boolean,
  margin?: boolean,
  border?: boolean,
  inner?: boolean,
): number {
  const own = (): number => {
    // images and some other elements have a property for their size
    const property = (element as unknown as Record<string, unknown>)[size.toLowerCase()];
    return element[`offset${size}`] || (typeof property === 'number' && property) || element[`client${size}`] || 0;
  };

  const style = getComputedStyle(element);
  let length = own();
  if (length <= 0 && style.display === '') {
    // the element isn't in the page
    element.style.display = 'inline-block';
    length = own();
    element.style.display = '';
  }

  const around = sides
    .flatMap((side) => [padding && `padding${side}`, margin && `margin${side}`, border && `border${side}Width`])
    .reduce((sum, name) => sum + (name ? getComputedStyleMeasure(style, name) : 0), 0);
  return inner ? Math.max(0, length - around) : length + around;
}

/** The closest ancestor that matches, even if it is outside of the shadow DOM that the element is in. */
function closestAcrossShadows(element: Element, selector: string): HTMLElement | null {
  for (let node: Element | null = element; node; node = node.assignedSlot ?? node.parentElement) {
    if (node.matches(selector)) return node as HTMLElement;
  }
  return null;
}
