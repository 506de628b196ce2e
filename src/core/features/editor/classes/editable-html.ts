// A text of the site while it lies open in the page: nothing in it runs, and it comes out as it went in.
import { CoreDomUtils } from '@/core/services/dom-utils';
import { FRAME_SANDBOX } from '@/device';

/** Where a picture comes from, while it shows a copy that the device has. */
export const ORIGINAL_SOURCE = 'data-original-src';

/**
 * In front of the names of attributes that have no effect for now. Nobody can know it beforehand: an attribute that a text has under such
 * a name would get its effect when the text is saved.
 */
const INERT = `data-editor-${crypto.randomUUID()}-`;

/** Numbers the elements of a text while it is compared with what the cleaner leaves of it. */
const NUMBER = 'data-editor-number';

/** By these, fields and pictures stand in the place of properties of their form: its `attributes` may be an input. */
const FIELDS = 'button, fieldset, img, input, object, output, select, textarea';
const NAMES_IN_FORM = ['id', 'name', 'form'];

/** What elements have only here. A style sheet would hold for the whole app, and forms and frames could replace it. */
const ONLY_HERE = [
  { selector: 'style', name: 'media', value: 'not all' },
  { selector: 'form', name: 'target', value: '_blank' },
  { selector: 'iframe', name: 'sandbox', value: FRAME_SANDBOX },
];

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
  disarm(source);
  area.replaceChildren(...source.childNodes);
}

/** The text as the site gets it. */
export function serialise(area: HTMLElement): string {
  const copy = inertDocument.importNode(area, true);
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
  rearm(copy);
  return copy.innerHTML;
}

/** Takes the effect from all attributes that the cleaner of texts would take away. */
function disarm(text: HTMLElement): void {
  for (const field of text.querySelectorAll(FIELDS)) NAMES_IN_FORM.forEach((name) => makeInert(field, name));
  const elements = [...text.querySelectorAll('*')];
  elements.forEach((element, index) => element.setAttribute(NUMBER, String(index)));
  const left = CoreDomUtils.toSafeElement(text.innerHTML).querySelectorAll(`[${NUMBER}]`);
  const cleaned = new Map(Array.from(left, (element) => [element.getAttribute(NUMBER), element]));
  for (const element of elements) {
    const safe = cleaned.get(element.getAttribute(NUMBER));
    element.removeAttribute(NUMBER);
    for (const { name, value } of [...element.attributes]) {
      if (safe?.getAttribute(name) !== value) makeInert(element, name);
    }
  }
  for (const { selector, name, value } of ONLY_HERE) {
    for (const element of text.querySelectorAll(selector)) {
      makeInert(element, name);
      element.setAttribute(name, value);
    }
  }
}

/** Gives all attributes their effect back. */
function rearm(text: HTMLElement): void {
  for (const { selector, name } of ONLY_HERE) {
    text.querySelectorAll(selector).forEach((element) => element.removeAttribute(name));
  }
  // forms first, while their fields have no names
  for (const element of [...text.querySelectorAll('form'), ...text.querySelectorAll(':not(form)')]) {
    for (const { name } of [...element.attributes]) {
      if (name.startsWith(INERT)) renameAttribute(element, name, name.slice(INERT.length));
    }
  }
}

function makeInert(element: Element, name: string): void {
  const isAttribute = /^[\w:.-]+$/.test(name); // other names have no effect, and scripts can't write all of them
  if (isAttribute && element.hasAttribute(name)) renameAttribute(element, name, INERT + name);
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
