const HEADING = 'ion-title, h1, h2, h3, [role="heading"]';

/**
 * Gives a dialog a name for screen readers, unless it has one: the text of its heading or, without one, that of the
 * element that has opened it.
 *
 * @param dialog The element with the role of a dialog.
 * @param content The element with the heading.
 */
export function nameDialog(dialog: Element, content: Element, opener?: Element | null): void {
  if (dialog.ariaLabel || dialog.hasAttribute('aria-labelledby')) return;
  // The buttons of Ionic 9.0.5 have their label on an element inside them.
  const name =
    textOf(content.querySelector(HEADING)) ||
    opener?.ariaLabel ||
    opener?.shadowRoot?.querySelector('[aria-label]')?.ariaLabel ||
    textOf(opener);
  if (name) dialog.ariaLabel = name;
}

function textOf(element?: Element | null): string {
  return element?.textContent?.replace(/\s+/g, ' ').trim() ?? '';
}

/**
 * Sets the role of one of Ionic's elements. It has to be set after the element was first drawn, as Ionic 9.0.5 sets its
 * own role then.
 */
export async function setRole(
  element: HTMLElement & { componentOnReady?(): Promise<unknown> },
  role: string,
): Promise<void> {
  await element.componentOnReady?.();
  element.role = role;
}
