// These functions open a text of the site in the page, so that it can be edited. Nothing in it can run there, and it is
// saved as it was.
import { countEnds } from '@/core/services/dom-utils/ended-texts';
import { makeSafe } from '@/core/services/dom-utils/safe-html';
import { FRAME_SANDBOX } from '@/device';

/** The original address of a picture that is shown from its downloaded copy. */
export const ORIGINAL_SOURCE = 'data-original-src';

/**
 * The first part of the names of attributes and elements that must have no effect while the text is edited. It is random,
 * as authors must not be able to guess it: an attribute with such a name would get its effect when the text is saved.
 */
const INERT = `data-editor-${crypto.randomUUID()}-`;

/**
 * A temporary attribute with a number for each element. With it, elements are found again after the text was cleaned.
 */
const NUMBER = 'data-editor-number';

/**
 * Through these attributes, a field or picture can replace a property of the form that it is in. For example, a field
 * with the name "attributes" replaces `form.attributes`.
 */
const FIELDS = 'button, fieldset, img, input, object, output, select, textarea';
const NAMES_IN_FORM = ['id', 'name', 'form'];

/**
 * Attributes that elements only have while the text is edited. Without them, a style sheet in the text would apply to
 * the whole app, and forms and frames could replace the app by another page.
 */
const ONLY_HERE = [
  { selector: 'style', name: 'type', value: 'none' }, // so that the browser doesn't even read it
  { selector: 'form', name: 'target', value: '_blank' },
  { selector: 'iframe', name: 'sandbox', value: FRAME_SANDBOX },
];

/** The elements that the site uses in place of those that the web view creates. */
const SITE_TAGS: Record<string, string> = { b: 'strong', i: 'em' };

/** Elements that count as content even if there is no text. */
const MEDIA = 'img, audio, video, iframe, object, embed, svg, hr';

const BLOCKS = 'ul, ol, p, div, h1, h2, h3, h4, h5, h6';

/** A document without a window, in which nothing loads and nothing runs. */
const inertDocument = document.implementation.createHTMLDocument('');

/** Whether a text only has spaces and line breaks. */
export function isBlank(text?: string | null): boolean {
  return !text || !/[^\n\r ]/.test(text);
}

/** Whether the editor has no content. */
export function isEmpty(area: HTMLElement): boolean {
  return isBlank(area.textContent) && !area.querySelector(MEDIA);
}

/** Shows a text in the editor. */
export function fill(area: HTMLElement, html?: string | null): void {
  const source = inertDocument.createElement('div');
  // an empty paragraph has no height, so the caret would not be visible
  source.innerHTML = isBlank(html) ? '<p><br></p>' : html!;
  disarm(source);
  area.replaceChildren(...source.childNodes);
}

/** The HTML of the editor, as it is sent to the site. */
export function serialise(area: HTMLElement): string {
  const copy = inertDocument.importNode(area, true);
  for (const image of copy.querySelectorAll(`[${ORIGINAL_SOURCE}]`)) renameAttribute(image, ORIGINAL_SOURCE, 'src');
  for (const element of copy.querySelectorAll(Object.keys(SITE_TAGS).join()))
    renameElement(element, SITE_TAGS[element.localName]);
  for (const span of copy.querySelectorAll('span')) {
    if (!span.attributes.length) span.replaceWith(...span.childNodes); // a `span` without attributes has no meaning
  }
  // The web view puts a new list inside the paragraph from which it was made, which isn't allowed in HTML.
  for (const paragraph of copy.querySelectorAll(`p:has(> :is(${BLOCKS}))`)) {
    if ([...paragraph.childNodes].every((child) => child instanceof Element && child.matches(BLOCKS)))
      paragraph.replaceWith(...paragraph.childNodes);
    else renameElement(paragraph, 'div');
  }
  rearm(copy);
  return copy.innerHTML.replaceAll(INERT, ''); // only elements still have it, and to rename them here would take long
}

/**
 * Renames all attributes that are not safe, so that they have no effect. These are the ones that the app removes from
 * texts that it only shows.
 */
function disarm(text: HTMLElement): void {
  const hasEndedApp = countEnds(text.innerHTML) > 0; // before names are added that are others at each start
  for (const field of text.querySelectorAll(FIELDS)) NAMES_IN_FORM.forEach((name) => makeInert(field, name));
  const elements = [...text.querySelectorAll('*')];
  elements.forEach((element, index) => element.setAttribute(NUMBER, String(index)));
  // a copy, as the same HTML can have other elements when it is parsed again, also some with the numbers of others
  const copy = text.cloneNode(true) as HTMLElement;
  makeSafe(copy, hasEndedApp);
  const left = copy.querySelectorAll(`[${NUMBER}]`);
  const cleaned = new Map(Array.from(left, (element) => [element.getAttribute(NUMBER), element]));
  for (const element of elements) {
    const safe = cleaned.get(element.getAttribute(NUMBER));
    element.removeAttribute(NUMBER);
    for (const { name, value } of [...element.attributes]) {
      if (safe?.getAttribute(name) !== value) makeInert(element, name);
    }
    // the app's own elements would work as in its pages: some take all taps, or the keys that somebody presses
    if (customElements.get(element.localName)) renameElement(element, INERT + element.localName);
  }
  for (const { selector, name, value } of ONLY_HERE) {
    for (const element of text.querySelectorAll(selector)) {
      makeInert(element, name);
      element.setAttribute(name, value);
    }
  }
}

/** Gives all renamed attributes their names back. */
function rearm(text: HTMLElement): void {
  for (const { selector, name } of ONLY_HERE) {
    text.querySelectorAll(selector).forEach((element) => element.removeAttribute(name));
  }
  // Forms come first, as their fields have no names yet that could replace properties of the form.
  for (const element of [...text.querySelectorAll('form'), ...text.querySelectorAll(':not(form)')]) {
    for (const { name } of [...element.attributes]) {
      if (name.startsWith(INERT)) renameAttribute(element, name, name.slice(INERT.length));
    }
  }
}

function makeInert(element: Element, name: string): void {
  // attributes with other characters in their names have no effect, and some of them can't be created by scripts
  const isAttribute = /^[\w:.-]+$/.test(name);
  if (isAttribute && element.hasAttribute(name)) renameAttribute(element, name, INERT + name);
}

/**
 * Renames an attribute without changing the order of all attributes. Otherwise, a text would look changed although
 * nobody has edited it.
 */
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
