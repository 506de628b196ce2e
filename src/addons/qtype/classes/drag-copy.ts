/** What makes a copy look like the original once it stands elsewhere. */
const LOOK = [
  'background-color',
  'border',
  'border-radius',
  'box-sizing',
  'color',
  'font',
  'height',
  'line-height',
  'padding',
  'text-align',
  'width',
] as const;

/** Puts a copy over an element, to be moved with the finger. */
export function dragCopy(element: HTMLElement): HTMLElement {
  const copy = element.cloneNode(true) as HTMLElement;
  const { left, top } = element.getBoundingClientRect();
  const look = getComputedStyle(element);
  copy.removeAttribute('id');
  for (const name of LOOK) copy.style.setProperty(name, look.getPropertyValue(name));
  Object.assign(copy.style, {
    position: 'fixed',
    left: `${left}px`,
    top: `${top}px`,
    margin: '0',
    zIndex: '100000',
    pointerEvents: 'none',
    opacity: '0.9',
    boxShadow: '0 6px 20px rgb(0 0 0 / 30%)',
    transition: 'none',
  });
  copy.setAttribute('aria-hidden', 'true');
  document.body.append(copy);
  return copy;
}
