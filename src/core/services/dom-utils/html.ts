import { type KeyValueChanges, SimpleChange } from '@angular/core';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';

/** A document without a window. HTML that is parsed in it loads nothing, and its scripts don't run. */
const inertDocument = document.implementation.createHTMLDocument('');

/** Matches names that only consist of characters which attribute names can't have. */
const INVALID_ATTRIBUTE_NAME = /^[\0-\x20\x7f-\x9f"'>/=]+$/;

/**
 * The original methods of elements. In HTML of a site, `form.remove` may be a field with that name and not the method.
 * `toSafeElement` removes such names, but the HTML here must stay unchanged.
 */
const { getAttribute, getAttributeNames, remove, removeAttribute, setAttribute } = Element.prototype;

/** Parses HTML into an element that isn't in the page. */
export function convertToElement(html: string): HTMLElement {
  const element = inertDocument.createElement('div');
  element.innerHTML = html;
  return element;
}

/** The outermost elements of some HTML. */
export function toDom(html: string): Element[] {
  return Array.from(convertToElement(html).children);
}

/** Repairs HTML: closes open elements, and removes attributes without a valid name. It may be a part of a table. */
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

/** @param classes The new classes by the old one. Several are separated by spaces. */
export function replaceClassesInElement(element: HTMLElement, classes: Record<string, string>): void {
  for (const [name, replacement] of Object.entries(classes)) {
    const pattern = new RegExp(`(^|\\s)${CoreTextUtils.escapeForRegex(name)}(?=\\s|$)`);
    for (const found of element.querySelectorAll(`.${CSS.escape(name)}`)) {
      setAttribute.call(
        found,
        'class',
        (getAttribute.call(found, 'class') ?? '').replace(pattern, (_, before: string) => before + replacement),
      );
    }
  }
}

/** The addresses in `url()` values of a style sheet, without embedded data. */
export function extractUrlsFromCSS(css: string): string[] {
  return Array.from(css.matchAll(/url\((?!\s*["']?\s*data:)\s*(["']?)(.*?)\1\s*\)/gis), ([, , url]) =>
    url.trim(),
  ).filter((url) => url);
}

/**
 * Restores the online addresses in HTML that was changed for use without a connection.
 *
 * @param originals The online addresses. Their keys are the current ones without parameters.
 * @param onLink Called with each link whose address was restored.
 */
export function restoreSourcesInHtml(
  html: string,
  originals: Record<string, string>,
  onLink?: (anchor: HTMLAnchorElement, url: string) => void,
): string {
  const root = convertToElement(html);
  const decoded = (element: Element, attribute: string): string =>
    CoreTextUtils.decodeURIComponent(element.getAttribute(attribute) ?? '');
  const restore = (
    element: Element,
    attribute: string,
    url = CoreUrlUtils.removeUrlParams(decoded(element, attribute)),
  ): string | undefined => {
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

/** The argument of `ngOnChanges` for a component that was created at run time. */
export function createChangesFromKeyValueDiff(diff: KeyValueChanges<string, unknown>): Record<string, SimpleChange> {
  const changes: Record<string, SimpleChange> = {};
  diff.forEachAddedItem(
    ({ key, previousValue, currentValue }) => (changes[key] = new SimpleChange(previousValue, currentValue, true)),
  );
  diff.forEachChangedItem(
    ({ key, previousValue, currentValue }) => (changes[key] = new SimpleChange(previousValue, currentValue, false)),
  );
  diff.forEachRemovedItem(
    ({ key, previousValue, currentValue }) => (changes[key] = new SimpleChange(previousValue, currentValue, true)),
  );
  return changes;
}

/** A size as CSS takes it. Numbers are pixels. Answers an empty text for anything that is no size. */
export function formatPixelsSize(size: string | number): string {
  if (typeof size === 'string' && (/px|%/.test(size) || size === 'auto' || size === 'initial')) return size;
  const pixels = typeof size === 'string' ? parseInt(size, 10) : size;
  return isNaN(pixels) ? '' : `${pixels}px`;
}
