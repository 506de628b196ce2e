// A text of the site while it lies open in the page: nothing in it runs, and it comes out as it went in.

/** Where a picture comes from, while it shows a copy that the device has. */
export const ORIGINAL_SOURCE = 'data-original-src';

/** In front of the names of attributes that have no effect for now. */
const INERT = 'data-editor-inert-';

/** How the site writes what the web view makes of its commands. */
const SITE_TAGS: Record<string, string> = { b: 'strong', i: 'em' };

/** Content in itself, also without any text. */
const MEDIA = 'img, audio, video, iframe, object, embed, svg, hr';

const BLOCKS = 'ul, ol, p, div, h1, h2, h3, h4, h5, h6';

/** A document without a window, in which nothing loads and nothing runs. */
const inertDocument = document.implementation.createHTMLDocument('');

/** Whether there is nothing but blanks and new lines. */
export function isBlank(text?: string | null): boolean {
  return !text || !/[^\n\r ]/.test(text);
}

/** Whether the user has written nothing. */
export function isEmpty(area: HTMLElement): boolean {
  return isBlank(area.textContent) && !area.querySelector(MEDIA);
}

/** Opens a text in the page. */
export function fill(area: HTMLElement, html?: string | null): void {
  const source = inertDocument.createElement('div');
  source.innerHTML = isBlank(html) ? '<p><br></p>' : html!; // a paragraph that is quite empty has no room for the caret
  for (const element of source.querySelectorAll('*')) {
    const isActive = element.localName === 'base' || element.localName.includes('-'); // an element of the app, such as an icon, does more
    for (const { name, value } of [...element.attributes]) {
      if (isActive || hasEffect(name, value)) renameAttribute(element, name, INERT + name);
    }
  }
  area.replaceChildren(...source.childNodes);
}

/** The text as the site gets it. */
export function serialise(area: HTMLElement): string {
  const copy = inertDocument.importNode(area, true);
  for (const element of copy.querySelectorAll('*')) {
    for (const { name } of [...element.attributes]) {
      if (name.startsWith(INERT)) renameAttribute(element, name, name.slice(INERT.length));
    }
  }
  for (const image of copy.querySelectorAll(`[${ORIGINAL_SOURCE}]`)) renameAttribute(image, ORIGINAL_SOURCE, 'src');
  for (const element of copy.querySelectorAll(Object.keys(SITE_TAGS).join())) renameElement(element, SITE_TAGS[element.localName]);
  for (const span of copy.querySelectorAll('span')) {
    if (!span.attributes.length) span.replaceWith(...span.childNodes); // it means nothing
  }
  // the web view leaves lists inside the paragraph that they were made from, where no list can be
  for (const paragraph of copy.querySelectorAll(`p:has(> :is(${BLOCKS}))`)) {
    if ([...paragraph.childNodes].every((child) => child instanceof Element && child.matches(BLOCKS))) paragraph.replaceWith(...paragraph.childNodes);
    else renameElement(paragraph, 'div');
  }
  return copy.innerHTML;
}

/** Whether an attribute runs a script or opens another page, now or when somebody touches the element. */
function hasEffect(name: string, value: string): boolean {
  if (!/^[\w:-]+$/.test(name)) return false; // to the browser it is no attribute of its own
  if (name.startsWith('on') || name === 'srcdoc' || name === 'http-equiv' || name === 'allow') return true;
  // browsers skip blanks and the like in addresses, and an animation of an address has a list of them
  return /(?:^|;)javascript:/i.test(value.replace(/[\0-\x20]/g, ''));
}

/** Attributes keep their order, as a text that nobody has changed should not look changed. */
function renameAttribute(element: Element, name: string, newName: string): void {
  const attributes = [...element.attributes];
  const [renamed, ...following] = attributes.slice(attributes.findIndex((one) => one.name === name));
  [renamed, ...following].forEach((attribute) => element.removeAttributeNode(attribute));
  element.setAttribute(newName, renamed.value);
  following.forEach((attribute) => element.setAttributeNode(attribute));
}

function renameElement(element: Element, tag: string): void {
  const renamed = element.ownerDocument.createElement(tag);
  for (const attribute of element.attributes) renamed.setAttributeNode(attribute.cloneNode() as Attr);
  renamed.append(...element.childNodes);
  element.replaceWith(renamed);
}
