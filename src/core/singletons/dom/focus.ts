import { findOpenOverlay } from '../coming-overlays';

const WRITTEN_IN = 'input, textarea, [contenteditable]';

/** The element that has the focus, inside the UI kit's elements as well. */
export function getFocused(): HTMLElement | undefined {
  const { activeElement } = document;
  const focused = activeElement?.shadowRoot?.activeElement ?? activeElement;
  return focused instanceof HTMLElement && focused !== document.body ? focused : undefined;
}

/**
 * Gives the focus back to an element, unless something else has it by now. Fields don't get it back, as they would open
 * the on-screen keyboard.
 *
 * @returns Whether the element has the focus.
 */
export function returnFocus(element: HTMLElement): boolean {
  if (getFocused() || element.matches(WRITTEN_IN)) return false;
  element.focus({ preventScroll: true });
  return getFocused() === element;
}

/** Lets screen readers and keyboards go on from the beginning of a text, which can't have the focus otherwise. */
export function focusText(element: HTMLElement): void {
  element.tabIndex = -1;
  element.style.outline = 'none';
  const reset = ({ target }: Event): void => {
    // dialogs and tours lie outside of the pages, and give the focus back to the text
    if (target === element || !(target as Element).closest('ion-router-outlet')) return;
    document.removeEventListener('focusin', reset);
    element.removeAttribute('tabindex');
    element.style.removeProperty('outline');
  };
  document.addEventListener('focusin', reset);
  element.focus({ preventScroll: true });
}

/** What a `core-loading` shows. */
export function contentOf(loading: Element | null): HTMLElement | undefined {
  // the old one may still be fading out
  return [...(loading?.querySelectorAll<HTMLElement>(':scope > .core-loading-content') ?? [])].at(-1);
}

/**
 * To be called before a page shows something else in place of its content. The button that was pressed may stay, but the
 * user goes on from the beginning: `core-loading` gives the focus to the new content.
 */
export function leaveContent(page: HTMLElement): void {
  const content = contentOf(page.querySelector('core-loading'));
  if (content) focusText(content);
}

/**
 * Lets screen readers and keyboards go on from the beginning of what the user has chosen, even if he did so in a dialog,
 * or if one was shown meanwhile. These keep the focus until they are gone, and then give it back.
 */
export async function continueFrom(element?: HTMLElement | null): Promise<void> {
  for (let dialog = findOpenOverlay(); dialog; dialog = findOpenOverlay()) await dialog.onDidDismiss();
  // the user may have begun to write in it
  if (element && !element.contains(document.activeElement)) focusText(element);
}
