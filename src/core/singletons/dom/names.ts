const HEADING = 'ion-title, h1, h2, h3, [role="heading"]';

/**
 * Tells screen readers what a dialog is about, unless it says so itself: its heading, or else what the user chose to open it.
 *
 * @param dialog Has the role.
 * @param content Has the heading.
 */
export function nameDialog(dialog: Element, content: Element, opener?: Element | null): void {
  if (dialog.ariaLabel || dialog.hasAttribute('aria-labelledby')) return;
  // the kit's buttons keep their name inside
  const name = textOf(content.querySelector(HEADING)) || opener?.ariaLabel || opener?.shadowRoot?.querySelector('[aria-label]')?.ariaLabel || textOf(opener);
  if (name) dialog.ariaLabel = name;
}

function textOf(element?: Element | null): string {
  return element?.textContent?.replace(/\s+/g, ' ').trim() ?? '';
}

/** Gives an element of the kit another role than the kit does when it is first drawn. */
export async function setRole(element: HTMLElement & { componentOnReady?(): Promise<unknown> }, role: string): Promise<void> {
  await element.componentOnReady?.();
  element.role = role;
}
