/** Whether the browser makes the element work with the keyboard by itself. */
function isButton(element: HTMLElement): boolean {
  // items and cards of Ionic can be buttons or links
  const { button, href } = element as { button?: boolean; href?: string };
  return (
    !!button ||
    !!href ||
    element.matches('a[href], area[href], button, input, select, textarea, summary, ion-button, ion-fab-button')
  );
}

/** Makes an element work as a button, with clicks and with the keys Enter and Space. */
export function makeClickable(element: HTMLElement, callback: (event: Event) => void): void {
  element.addEventListener('click', callback);
  // for buttons, the browser sends a click when a key is pressed
  if (isButton(element)) return;

  if (!element.hasAttribute('tabindex')) element.tabIndex = 0;
  if (!element.hasAttribute('role')) element.setAttribute('role', 'button');

  // As with real buttons, Enter works when it is pressed, and Space when it is released. Keys for an element inside
  // this one are ignored.
  const listen = (type: 'keydown' | 'keyup', activationKey: string): void =>
    element.addEventListener(type, (event) => {
      if (event.composedPath()[0] !== element || !['Enter', ' '].includes(event.key)) return;
      // otherwise Space would scroll the page
      event.preventDefault();
      if (event.key === activationKey && !event.repeat) callback(event);
    });
  listen('keydown', 'Enter');
  listen('keyup', ' ');
}
