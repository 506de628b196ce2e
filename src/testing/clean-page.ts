/** How the page looks before the first test. All test files of a run share a few pages. */
const roots = [document.documentElement, document.body].map((element) => ({
  element, attributes: element.getAttributeNames().map((name) => [name, element.getAttribute(name)!] as const),
}));

/** Removes what a test has left in the page, such as an open dialog: it would cover the page of the next test. */
export function cleanPage(): void {
  document.body.replaceChildren();
  for (const { element, attributes } of roots) {
    for (const name of element.getAttributeNames()) element.removeAttribute(name);
    for (const [name, value] of attributes) element.setAttribute(name, value);
  }
}
