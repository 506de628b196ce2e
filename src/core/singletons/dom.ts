import { CorePlatform } from '@/core/services/platform';
import { CoreCancellablePromise } from './dom/cancellable-promise';
import { makeClickable } from './dom/clickable';
import { isElementVisible, waitToBeInDOM, waitToBeInViewport, waitToBeVisible } from './dom/waits';

/** A listener that can be stopped. */
export interface CoreDomListener {
  off(): void;
}

export interface CoreScrollOptions {
  /** In milliseconds. */
  duration?: number;
  /** Number of pixels to add to the scroll position. With -10, there are 10 pixels above the element. */
  addYAxis?: number;
}

const SCROLL_DURATION = 200;
const RESIZE_DELAY = 20;

/** Waits for elements, scrolls to them and listens to them. */
export class CoreDom {
  static readonly waitToBeInDOM = waitToBeInDOM;
  static readonly waitToBeVisible = waitToBeVisible;
  static readonly waitToBeInViewport = waitToBeInViewport;
  static readonly isElementVisible = isElementVisible;

  /** Makes an element work as a button, with clicks and with the keys Enter and Space. */
  static readonly initializeClickableElementA11y = makeClickable;

  /** The element itself or its nearest ancestor that matches. */
  static closest<T extends Element = HTMLElement>(element: Element | null | undefined, selector: string): T | null {
    return element?.closest<T>(selector) ?? null;
  }

  /** Moves an element to the part of the page that doesn't scroll with the content. */
  static slotOnContent(element: HTMLElement): CoreCancellablePromise {
    return new CoreCancellablePromise((resolve) => {
      const attached = waitToBeInDOM(element);
      void attached.then(() => {
        const content = this.closest(element, 'ion-content');
        if (content) {
          element.slot = 'fixed';
          if (element.parentElement !== content) content.append(element); // only a direct child can have a slot
        }
        resolve();
      });
      return () => attached.cancel();
    });
  }

  /** Calls a function when the element gets another slot. */
  static onElementSlot(element: HTMLElement, callback: () => void): CoreDomListener {
    const slots = element.parentElement?.shadowRoot;
    let slot = element.assignedSlot;
    const check = (): void => {
      if (element.assignedSlot === slot) return;
      slot = element.assignedSlot;
      callback();
    };
    slots?.addEventListener('slotchange', check);
    return { off: () => slots?.removeEventListener('slotchange', check) };
  }

  /**
   * Scrolls the content of the page to an element.
   *
   * @param selector Selects the element inside the container. Without it, scrolls to the container.
   * @returns Whether the element was found.
   */
  static async scrollToElement(
    container: HTMLElement,
    selector?: string,
    options: CoreScrollOptions = {},
  ): Promise<boolean> {
    const target = selector ? container.querySelector(selector) : container;
    const content = this.closest<HTMLIonContentElement>(target, 'ion-content');
    if (!target || !content) return false;

    const scrollElement = await content.getScrollElement();
    const y =
      this.getRelativeElementPosition(target, scrollElement).y + scrollElement.scrollTop + (options.addYAxis ?? 0);
    const duration = CorePlatform.prefersReducedMotion() ? 0 : (options.duration ?? SCROLL_DURATION);
    await content.scrollToPoint(undefined, y, duration);
    return true;
  }

  /** Scrolls to the first field that is shown as invalid, if there is one. */
  static async scrollToInputError(container: HTMLElement): Promise<boolean> {
    const error = container.querySelector<HTMLElement>('.core-input-error');
    if (!error) return false;

    // the message is below its field, so the page scrolls to the field
    const field = this.closest(error, 'core-input-errors')?.previousElementSibling;
    return this.scrollToElement(field instanceof HTMLElement ? field : error, undefined, { addYAxis: -16 });
  }

  /** Whether the content is scrolled to its end, except for at most `margin` pixels. */
  static scrollIsBottom(element: Element, margin = 0): boolean {
    // rounded, as scroll positions can be fractions when the page is zoomed
    return Math.ceil(element.scrollTop + element.clientHeight) >= element.scrollHeight - margin;
  }

  /**
   * Calls a function when the size of the window has changed.
   *
   * @param delay The function is only called when there was no other change for this time, in milliseconds.
   */
  static onWindowResize(callback: (event: Event) => void, delay = RESIZE_DELAY): CoreDomListener {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const listener = (event: Event): void => {
      clearTimeout(timer);
      timer = setTimeout(() => callback(event), delay);
    };
    window.addEventListener('resize', listener);
    return {
      off: () => {
        clearTimeout(timer);
        window.removeEventListener('resize', listener);
      },
    };
  }

  static getCSSPropertyValue(styles: CSSStyleDeclaration, property: string): string {
    return styles.getPropertyValue(property);
  }

  /** The position of an element inside the visible part of a container, in pixels. */
  static getRelativeElementPosition(element: Element, container: Element): { x: number; y: number } {
    const inner = element.getBoundingClientRect();
    const outer = container.getBoundingClientRect();
    return { x: inner.x - outer.x, y: inner.y - outer.y };
  }
}
