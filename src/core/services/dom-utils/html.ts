import { type KeyValueChanges, SimpleChange } from '@angular/core';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';

/** A document that belongs to no window: what is parsed in it loads nothing and runs no script. */
const inertDocument = document.implementation.createHTMLDocument('');

/** Just the characters that no attribute name can have. */
const INVALID_ATTRIBUTE_NAME = /^[\0-\x20\x7f-\x9f"'>/=]+$/;

/**
 * Methods of elements, for those of foreign markup. There, `form.remove` may be a field that has this name. `toSafeElement` takes such names
 * away; here, the markup is to stay as it is.
 */
const { getAttribute, getAttributeNames, remove, removeAttribute, setAttribute } = Element.prototype;

/** Parses HTML into an element of no document. */
export function convertToElement(html: string): HTMLElement {
  const element = inertDocument.createElement('div');
  element.innerHTML = html;
  return element;
}

/** The elements at the top of some HTML. */
export function toDom(html: string): Element[] {
  return Array.from(convertToElement(html).children);
}

/** Closes what is open, and removes the attributes that broken HTML has left without a name. It may be a part of a table. */
export function fixHtml(html: string): string {
  const root = inertDocument.createElement('template');
  root.innerHTML = html;
  for (const element of root.content.querySelectorAll('*')) {
    for (const name of getAttributeNames.call(element)) {
      if (INVALID_ATTRIBUTE_NAME.test(name)) removeAttribute.call(element, name);
    }
  }
  return root.innerHTML;
}

/** The HTML inside the first element that matches. */
export function getContentsOfElement(element: HTMLElement, selector: string): string | undefined {
  return element.querySelector(selector)?.innerHTML;
}

/** An attribute of the first element of some HTML. */
export function getHTMLElementAttribute(html: string, attribute: string): string | null {
  const element = convertToElement(html).firstElementChild;
  return element && getAttribute.call(element, attribute);
}

/** Removes the first element that matches. */
export function removeElement(element: HTMLElement, selector: string): void {
  const found = element.querySelector(selector);
  if (found) remove.call(found);
}

/** The HTML without the first element that matches, or without all of them. */
export function removeElementFromHtml(html: string, selector: string, removeAll?: boolean): string {
  const root = convertToElement(html);
  const found = Array.from(root.querySelectorAll(selector));
  (removeAll ? found : found.slice(0, 1)).forEach((element) => remove.call(element));
  return root.innerHTML;
}

/** @param classes What each class becomes; several classes are parted by a space. */
export function replaceClassesInElement(element: HTMLElement, classes: Record<string, string>): void {
  for (const [name, replacement] of Object.entries(classes)) {
    const pattern = new RegExp(`(^|\\s)${CoreTextUtils.escapeForRegex(name)}(?=\\s|$)`);
    for (const found of element.querySelectorAll(`.${CSS.escape(name)}`)) {
      setAttribute.call(found, 'class', (getAttribute.call(found, 'class') ?? '').replace(pattern, (_, before: string) => before + replacement));
    }
  }
}

/** The addresses in the url() values of a style sheet, except for embedded data. */
export function extractUrlsFromCSS(css: string): string[] {
  return Array.from(css.matchAll(/url\((?!\s*["']?\s*data:)\s*(["']?)(.*?)\1\s*\)/gis), ([, , url]) => url.trim()).filter((url) => url);
}

/**
 * Puts the online addresses back into HTML that was rewritten for offline use.
 *
 * @param originals The address to put back, by the one that stands there now without its parameters.
 * @param onLink Called with each link whose address was put back.
 */
export function restoreSourcesInHtml(
  html: string,
  originals: Record<string, string>,
  onLink?: (anchor: HTMLAnchorElement, url: string) => void,
): string {
  const root = convertToElement(html);
  const decoded = (element: Element, attribute: string): string => CoreTextUtils.decodeURIComponent(element.getAttribute(attribute) ?? '');
  const restore = (element: Element, attribute: string, url = CoreUrlUtils.removeUrlParams(decoded(element, attribute))): string | undefined => {
    if (!url || !Object.hasOwn(originals, url)) return;
    element.setAttribute(attribute, originals[url]);
    return originals[url];
  };

  root.querySelectorAll('img, video, audio, source, track').forEach((element) => restore(element, 'src'));
  root.querySelectorAll('video[poster]').forEach((element) => restore(element, 'poster', decoded(element, 'poster')));
  root.querySelectorAll('a').forEach((anchor) => {
    const url = restore(anchor, 'href');
    if (url) onLink?.(anchor, url);
  });
  return root.innerHTML;
}

/** What `ngOnChanges` of a component made at run time gets to see. */
export function createChangesFromKeyValueDiff(diff: KeyValueChanges<string, unknown>): Record<string, SimpleChange> {
  const changes: Record<string, SimpleChange> = {};
  diff.forEachAddedItem(({ key, previousValue, currentValue }) => changes[key] = new SimpleChange(previousValue, currentValue, true));
  diff.forEachChangedItem(({ key, previousValue, currentValue }) => changes[key] = new SimpleChange(previousValue, currentValue, false));
  diff.forEachRemovedItem(({ key, previousValue, currentValue }) => changes[key] = new SimpleChange(previousValue, currentValue, true));
  return changes;
}

/** A size as a style takes it: numbers are pixels. "" when it is no size. */
export function formatPixelsSize(size: string | number): string {
  if (typeof size === 'string' && (/px|%/.test(size) || size === 'auto' || size === 'initial')) return size;
  const pixels = typeof size === 'string' ? parseInt(size, 10) : size;
  return isNaN(pixels) ? '' : `${pixels}px`;
}
