import { getFocused, returnFocus } from '@/core/singletons/dom/focus';

/**
 * Remembers what had the focus when a page was left. Who comes back with the keyboard or a screen reader goes on from
 * there, and not from the top of a long list.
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
      const element = target && focused.get(target);
      if (!element) return;
      // the page that was left is still there for a moment
      if (left?.contains(document.activeElement)) getFocused()?.blur();
      returnFocus(element);
    },
    true,
  );
}
