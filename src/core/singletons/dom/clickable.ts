/** Whether the browser lets the keyboard reach and press the element. */
function isButton(element: HTMLElement): boolean {
  const { button, href } = element as { button?: boolean; href?: string }; // items and cards of the UI kit can be buttons
  return !!button || !!href || element.matches('a[href], area[href], button, input, select, textarea, summary, ion-button, ion-fab-button');
}

/** Makes an element answer as a button does: to a click, and to Enter and Space. */
export function makeClickable(element: HTMLElement, callback: (event: Event) => void): void {
  element.addEventListener('click', callback);
  if (isButton(element)) return; // keys make it click

  if (!element.hasAttribute('tabindex')) element.tabIndex = 0;
  if (!element.hasAttribute('role')) element.setAttribute('role', 'button');

  // As buttons do: Enter acts when it goes down, Space when it is let go. Keys typed in an inner control are not meant.
  const listen = (type: 'keydown' | 'keyup', activationKey: string): void => element.addEventListener(type, (event) => {
    if (event.composedPath()[0] !== element || !['Enter', ' '].includes(event.key)) return;
    event.preventDefault(); // Space would scroll the page
    if (event.key === activationKey && !event.repeat) callback(event);
  });
  listen('keydown', 'Enter');
  listen('keyup', ' ');
}
