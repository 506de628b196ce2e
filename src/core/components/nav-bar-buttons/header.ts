/** The page that an element is in. It is the element around the header and the content. */
export function findPage(element: Element): Element | null {
  const page = element.parentElement;
  return !page || page.querySelector(':scope > ion-header, :scope > ion-content') ? page : findPage(page);
}

/** The header that is visible above an element. A page inside another page has no visible header of its own. */
export function findHeader(element: Element): Element | null {
  const page = findPage(element);
  const header = page?.querySelector(':scope > ion-header');
  if (header && getComputedStyle(header).display !== 'none') return header;
  return page && findHeader(page);
}
