import { focusText, getFocused, returnFocus } from '@/core/singletons/dom/focus';

/**
 * Remembers what had the focus when a page was left. Who comes back with the keyboard or a screen reader goes on from
 * there, and not from the top of a long list. In a new page, he begins with its title, and hears where he is.
 */
export function keepFocus(): void {
  const focused = new WeakMap<EventTarget, HTMLElement>();
  let left: HTMLElement | undefined;
  // these events don't bubble
  document.addEventListener(
    'ionViewWillLeave',
    ({ target }) => {
      left = target as HTMLElement;
      const element = left.contains(document.activeElement) && getFocused();
      if (element) focused.set(left, element);
      else focused.delete(left);
    },
    true,
  );
  document.addEventListener(
    'ionViewDidEnter',
    ({ target }) => {
      const page = target as HTMLElement;
      const element = focused.get(page);
      // the page that was left is still there for a moment
      if (left !== page && left?.contains(document.activeElement)) getFocused()?.blur();
      if (element && returnFocus(element)) return;

      const title = page.querySelector('h1');
      if (title && !getFocused()) focusText(title);
    },
    true,
  );
}
