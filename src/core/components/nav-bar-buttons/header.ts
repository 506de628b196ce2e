/** The page of an element: what a header and a content stand in. */
export function findPage(element: Element): Element | null {
  const page = element.parentElement;
  return !page || page.querySelector(':scope > ion-header, :scope > ion-content') ? page : findPage(page);
}

/** The header that the user sees above an element. A page inside another one hides its own. */
export function findHeader(element: Element): Element | null {
  const page = findPage(element);
  const header = page?.querySelector(':scope > ion-header');
  if (header && getComputedStyle(header).display !== 'none') return header;
  return page && findHeader(page);
}
