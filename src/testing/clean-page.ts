/** The attributes of the page before the first test. Several test files use the same page. */
const roots = [document.documentElement, document.body].map((element) => ({
  element,
  attributes: element.getAttributeNames().map((name) => [name, element.getAttribute(name)!] as const),
}));

/**
 * Removes everything that a test has left in the page. For example, an open dialog would cover the page of the next
 * test.
 */
export function cleanPage(): void {
  document.body.replaceChildren();
  for (const { element, attributes } of roots) {
    for (const name of element.getAttributeNames()) element.removeAttribute(name);
    for (const [name, value] of attributes) element.setAttribute(name, value);
  }
}
