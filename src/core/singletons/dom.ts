import { CorePlatform } from '@/core/services/platform';
import { CoreCancellablePromise } from './dom/cancellable-promise';
import { makeClickable } from './dom/clickable';
import { isElementVisible, waitToBeInDOM, waitToBeInViewport, waitToBeVisible } from './dom/waits';

/** Listens until it is told to stop. */
export interface CoreDomListener {
  off(): void;
}

export interface CoreScrollOptions {
  /** In milliseconds. */
  duration?: number;
  /** Pixels added to where the scroll ends: -10 leaves 10 pixels above the element. */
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

  /** Makes an element answer as a button does: to a click, and to Enter and Space. */
  static readonly initializeClickableElementA11y = makeClickable;

  /** The element itself or its nearest ancestor that matches. */
  static closest<T extends Element = HTMLElement>(element: Element | null | undefined, selector: string): T | null {
    return element?.closest<T>(selector) ?? null;
  }

  /** Puts the element where it stays while the page's content scrolls. */
  static slotOnContent(element: HTMLElement): CoreCancellablePromise {
    return new CoreCancellablePromise((resolve) => {
      const attached = waitToBeInDOM(element);
      void attached.then(() => {
        const content = this.closest(element, 'ion-content');
        if (content) {
          element.slot = 'fixed';
          if (element.parentElement !== content) content.append(element); // only a child of its own can be slotted
        }
        resolve();
      });
      return () => attached.cancel();
    });
  }

  /** Tells whenever the element is placed into another slot of its host. */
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
   * Scrolls the page's content to an element.
   *
   * @param selector Finds the element in the container. Without it, the container is meant.
   * @returns Whether there was something to scroll to.
   */
  static async scrollToElement(container: HTMLElement, selector?: string, options: CoreScrollOptions = {}): Promise<boolean> {
    const target = selector ? container.querySelector(selector) : container;
    const content = this.closest<HTMLIonContentElement>(target, 'ion-content');
    if (!target || !content) return false;

    const scrollElement = await content.getScrollElement();
    const y = this.getRelativeElementPosition(target, scrollElement).y + scrollElement.scrollTop + (options.addYAxis ?? 0);
    const duration = CorePlatform.prefersReducedMotion() ? 0 : options.duration ?? SCROLL_DURATION;
    await content.scrollToPoint(undefined, y, duration);
    return true;
  }

  /** Scrolls to the first field that is shown as invalid, if there is one. */
  static async scrollToInputError(container: HTMLElement): Promise<boolean> {
    const error = container.querySelector<HTMLElement>('.core-input-error');
    if (!error) return false;

    // the message stands below its field
    const field = this.closest(error, 'core-input-errors')?.previousElementSibling;
    return this.scrollToElement(field instanceof HTMLElement ? field : error, undefined, { addYAxis: -16 });
  }

  /** Whether no more than `margin` pixels of content remain below what is seen. */
  static scrollIsBottom(element: Element, margin = 0): boolean {
    return Math.ceil(element.scrollTop + element.clientHeight) >= element.scrollHeight - margin; // zoomed pages scroll by fractions
  }

  /**
   * Tells when the window has been resized.
   *
   * @param delay How long no further resize may follow, in milliseconds.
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

  /** Where the element lies in what is seen of the container, in pixels. */
  static getRelativeElementPosition(element: Element, container: Element): { x: number; y: number } {
    const inner = element.getBoundingClientRect();
    const outer = container.getBoundingClientRect();
    return { x: inner.x - outer.x, y: inner.y - outer.y };
  }
}
