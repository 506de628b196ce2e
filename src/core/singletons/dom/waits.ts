import { CoreCancellablePromise } from './cancellable-promise';

/** Whether the element is attached, displayed and has a size. */
export function isElementVisible(element: Element): boolean {
  const { width, height } = element.getBoundingClientRect();
  return element.isConnected && width > 0 && height > 0;
}

export function waitToBeInDOM(element: Element): CoreCancellablePromise {
  return new CoreCancellablePromise((resolve) => {
    const observer = new MutationObserver(() => {
      if (element.isConnected) resolve();
    });
    if (element.isConnected) resolve();
    else observer.observe(document, { childList: true, subtree: true });
    return () => observer.disconnect();
  });
}

export function waitToBeVisible(element: Element): CoreCancellablePromise {
  return new CoreCancellablePromise((resolve) => {
    const check = (): void => {
      if (isElementVisible(element)) resolve();
    };
    // Boxes report their size, inline elements only that they intersect the screen. Both kinds also report when they
    // are attached.
    const sizes = new ResizeObserver(check);
    const intersections = new IntersectionObserver(check);
    sizes.observe(element);
    intersections.observe(element);
    return () => {
      sizes.disconnect();
      intersections.disconnect();
    };
  });
}

export function waitToBeInViewport(element: Element): CoreCancellablePromise {
  return new CoreCancellablePromise((resolve) => {
    const observer = new IntersectionObserver((entries) => {
      if (entries.at(-1)?.isIntersecting) resolve();
    });
    // without this, an element that has no size yet would count as being on the screen
    const visible = waitToBeVisible(element);
    void visible.then(() => observer.observe(element));
    return () => {
      visible.cancel();
      observer.disconnect();
    };
  });
}
