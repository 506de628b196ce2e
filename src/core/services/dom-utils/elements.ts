import { CoreBSTooltipComponent } from '@/core/components/bs-tooltip/bs-tooltip';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreUtils } from '@/core/services/utils';
import { CoreDirectivesRegistry } from '@/core/singletons/directives-registry';
import { CoreDom } from '@/core/singletons/dom';
import type { ScrollableContent } from './measures';

/** The element itself or its nearest ancestor that matches. */
export function closest(element: Element | null | undefined, selector: string): HTMLElement | null {
  return CoreDom.closest(element, selector);
}

/** Moves all that is inside one element into another one, and answers it. */
export function moveChildren(from: HTMLElement, to: HTMLElement, prepend?: boolean): Node[] {
  const nodes = Array.from(from.childNodes);
  if (prepend) to.prepend(...nodes);
  else to.append(...nodes);
  return nodes;
}

/** Puts a wrapper around an element. */
export function wrapElement(element: HTMLElement, wrapper: HTMLElement): void {
  element.replaceWith(wrapper);
  wrapper.append(element);
}

/** Scrolls a page to one of its elements. */
export function scrollToElement(
  _content: ScrollableContent,
  element: HTMLElement,
  _scrollParentClass?: string,
  duration?: number,
): boolean {
  void CoreDom.scrollToElement(element, undefined, { duration });
  return true;
}

/** Like `scrollToElement`, for the first element in the container that matches. */
export function scrollToElementBySelector(
  container: HTMLElement | null,
  content: ScrollableContent | undefined,
  selector: string,
  _scrollParentClass?: string,
  duration?: number,
): boolean {
  if (!container || !content) return false;
  void CoreDom.scrollToElement(container, selector, { duration });
  return true;
}

/** Scrolls to the first input that shows an error. */
export function scrollToInputError(container: HTMLElement | null): boolean {
  if (!container) return false;
  void CoreDom.scrollToInputError(container);
  return true;
}

/** Opens the links inside an element in the browser. */
export function treatAnchors(element: HTMLElement): void {
  for (const anchor of element.querySelectorAll('a')) {
    anchor.addEventListener('click', (event) => {
      const href = anchor.getAttribute('href');
      if (event.defaultPrevented || !href) return;
      event.preventDefault();
      event.stopPropagation();
      void CoreUtils.openInBrowser(href);
    });
  }
}

/** Makes the tooltips in a site's HTML open with a tap, as there is no mouse pointer on phones. */
export function handleBootstrapTooltips(element: HTMLElement): void {
  for (const owner of element.querySelectorAll<HTMLElement>('[data-toggle="tooltip"]')) {
    const content = owner.title || owner.getAttribute('data-original-title');
    const trigger = owner.getAttribute('data-trigger') || 'hover focus';
    if (!content || owner.getAttribute('data-bstooltip-treated') === 'true' || !/hover|focus|click/.test(trigger))
      continue;

    owner.setAttribute('data-bstooltip-treated', 'true');
    owner.setAttribute('data-original-title', content);
    owner.title = '';
    owner.addEventListener(
      'click',
      (event) =>
        void CoreDomUtils.openPopover({
          component: CoreBSTooltipComponent,
          componentProps: { content, html: owner.getAttribute('data-html') === 'true' },
          event,
        }),
    );
  }
}

// Scripts of site plugins find components with these methods.

export function getInstanceByElement<T extends object>(element: Element): T | undefined {
  return (CoreDirectivesRegistry.resolve(element) as T | null) ?? undefined;
}

export function storeInstanceByElement(element: Element, instance: object): void {
  CoreDirectivesRegistry.register(element, instance);
}

/** Has no effect, as the instance is removed together with its element. */
export function removeInstanceByElement(element: Element): void;
export function removeInstanceByElement(): void {}

/** Has no effect, as the instance is removed together with its element. */
export function removeInstanceById(id: string): void;
export function removeInstanceById(): void {}
