import createCleaner, { type Config } from 'dompurify';
import { countEnds } from './ended-texts';
import { convertToElement } from './html';
import { isUnsafeStyle, keepInside } from './safe-styles';

declare global {
  interface Window {
    /** Opens an address as the app does it. It is called by texts of sites and by the code for the device. */
    openWindowSafely?: (url: string, name?: string) => void;
  }
}

/** Elements that are allowed in addition to those that the library (DOMPurify) allows. */
const MORE_TAGS = [
  'iframe',
  'object',
  'embed',
  'param',
  'use',
  'semantics',
  'annotation',
  'mprescripts',
  'none',
  // the app adds icons to some texts
  'ion-icon',
];

/**
 * Attributes that are removed, as they can run code, turn an element into another one, give it the look of one of the
 * app's components, make a form replace the app, or report the address of a link, which can contain the user's token.
 * All others stay if their addresses are harmless.
 */
const UNSAFE_ATTRIBUTES = /^(?:on.*|_ng.*|srcdoc|http-equiv|formaction|formtarget|ping|is|sanitize|icon)$/;

/** With these attributes, a button could open a part of the text that covers the whole app. */
const OVERLAY_ATTRIBUTES = ['popover', 'popovertarget', 'popovertargetaction', 'command', 'commandfor'];

/**
 * In these, the app keeps the addresses of files of which it shows its own copies. Who copies or edits a text passes them
 * on in place of the addresses that he sees.
 */
const ORIGINAL_ADDRESSES = ['data-original-src', 'data-original-href', 'data-original-poster'];

/** Elements whose names become properties of `document`, and can replace existing ones. */
const NAMED_IN_DOCUMENT = ['embed', 'form', 'iframe', 'img', 'object'].map((tag) => `${tag}[id], ${tag}[name]`).join();

/** Elements that become properties of their form, by their names and ids. */
const FIELDS = ['button', 'fieldset', 'img', 'input', 'object', 'output', 'select', 'textarea']
  .map((tag) => `${tag}[id], ${tag}[name]`)
  .join();

/** Common names of fields. They are allowed, as they don't replace properties of the form that other code needs. */
const HARMLESS_NAMES = new Set([
  'action',
  'autocomplete',
  'dir',
  'encoding',
  'hidden',
  'id',
  'lang',
  'length',
  'method',
  'name',
  'part',
  'prefix',
  'rel',
  'reset',
  'role',
  'slot',
  'submit',
  'target',
  'title',
  'translate',
  'when',
]);

/**
 * Permissions that the user may have given to the app. A frame that requests them would get them without asking the
 * user again, or the browser would ask him in the name of the app.
 */
const ALLOWED_TO_APP = /(?:^|;)\s*(?:camera|microphone|geolocation|clipboard-read|local-network)\b[^;]*/gi;

/** Matches the app's own icons. */
const ICON = /^(?:assets|svg)\/(?:[\w-]+\/)*[\w-]+\.svg$/;

/** How many elements may stand within each other. Phones end the page with some hundreds; newsletters need thirty. */
const MAX_LEVELS = 60;
/** The same for a text with which the app has ended, and what is left out of it. */
const FEW_LEVELS = 12;
const HEAVY = 'style, svg';
/** What stays beside the words when that was not enough. Without fields and gaps, nobody could answer a question. */
const NEEDED = 'a, br, div, input, label, li, ol, p, select, select *, textarea, ul, .draghome, .drop';

/**
 * Matches `window.open('address', 'name')`. That is the only call that is allowed in handlers of a text. There may be
 * further arguments.
 */
const TEXT = /'((?:[^'\\]|\\.)*)'|"((?:[^"\\]|\\.)*)"/.source;
const WINDOW_OPEN = new RegExp(
  `^\\s*(?:javascript:\\s*)?(?:return\\s+)?(?:window\\.)?open\\(\\s*(?:${TEXT})\\s*(?:,\\s*(?:${TEXT})\\s*(?:,[^()]*)?)?\\)`,
);
const STATEMENT_END = /^\s*(?:;|$)/;
const REST = /^\s*(?:return\s+(?:false|true)\s*(?:;\s*)?)?$/;

const CONFIG: Config = {
  IN_PLACE: true,
  ADD_TAGS: MORE_TAGS,
  ADD_ATTR: (name) => !UNSAFE_ATTRIBUTES.test(name),
  FORBID_ATTR: [...OVERLAY_ATTRIBUTES, ...ORIGINAL_ADDRESSES],
  // nobody sees them, but thousands within each other would freeze the app
  FORBID_TAGS: ['template'],
  // links are checked when the user opens them
  ALLOW_UNKNOWN_PROTOCOLS: true,
  // this option would also remove the names of fields
  SANITIZE_DOM: false,
  // this option is for texts that are parsed as XML later, and would remove HTML from data attributes
  SAFE_FOR_XML: false,
};

const cleaner = createCleaner(window);
cleaner.setConfig(CONFIG);

/**
 * Parses a text of a site or a person into an element in which no code can run. Must be used for all such texts that
 * are put into the page; `core-format-text` does that.
 */
export function toSafeElement(html: string): HTMLElement {
  // most names and short texts have no tags, and need no cleaning
  if (!html.includes('<')) return convertToElement(html);
  const ends = countEnds(html);
  const element = convertToElement(html);
  makeSafe(element, ends > 0);
  if (ends > 1) {
    // the words of a table would stick together
    element.querySelectorAll('td, th').forEach((cell) => cell.append(' '));
    unwrap(element, `:not(${NEEDED})`);
  }
  return element;
}

function unwrap(element: HTMLElement, selector: string): void {
  element.querySelectorAll(selector).forEach((found) => found.replaceWith(...found.childNodes));
}

/**
 * The same for an element that is not in the page.
 *
 * @param hasEndedApp Whether to leave out styles and drawings. Fields, links and pictures stay, as people need them.
 */
export function makeSafe(element: HTMLElement, hasEndedApp: boolean): void {
  removeWhere(element, FIELDS, ['id', 'name'], hidesMember);
  element.querySelectorAll('[onclick]').forEach((opener) => keepWindows(opener));
  cleaner.sanitize(element);
  if (hasEndedApp) {
    element.querySelectorAll(HEAVY).forEach((heavy) => heavy.remove());
    element.querySelectorAll('[style]').forEach((styled) => styled.removeAttribute('style'));
  }
  // matches no elements inside each other, as each gives way to its words at once
  const tooDeep = `:scope${' > *'.repeat(MAX_LEVELS + 1)}`;
  element.querySelectorAll(tooDeep).forEach((deep) => deep.replaceWith(deep.textContent));
  if (hasEndedApp) unwrap(element, `:scope${' > *'.repeat(FEW_LEVELS)} :not(${NEEDED}, img, span)`);
  cleanMore(element);
}

/**
 * Removes what the library doesn't know to be dangerous. This isn't done in the library's hooks for attributes, as they
 * would take many times as long.
 */
function cleanMore(element: HTMLElement): void {
  removeWhere(element, NAMED_IN_DOCUMENT, ['id', 'name'], (name) => name in document);
  // The elements that `use` loads become a part of the page.
  removeWhere(element, 'use', ['href', 'xlink:href'], (address) => !address.startsWith('#'));
  removeWhere(element, 'ion-icon', ['src'], (address) => !ICON.test(address));
  // The browser would fill such fields with passwords that it has saved for the app.
  removeWhere(element, 'input', ['type'], (type) => type.trim().toLowerCase() === 'password');
  removeWhere(element, '[style]', ['style'], isUnsafeStyle);
  element.querySelectorAll('style').forEach((style) => {
    style.textContent = keepInside(style.textContent);
  });
  element.querySelectorAll('iframe').forEach((frame) => {
    if (frame.allow) frame.allow = frame.allow.replace(ALLOWED_TO_APP, '');
  });
  element.querySelectorAll('form').forEach((form) => {
    // otherwise the result of the form would replace the app
    form.setAttribute('target', '_blank');
    // with this attribute, the page that the form opens could access the app's window
    form.removeAttribute('rel');
  });
}

function removeWhere(
  element: HTMLElement,
  selector: string,
  names: string[],
  isUnsafe: (value: string) => boolean,
): void {
  for (const found of element.querySelectorAll(selector)) {
    for (const name of names) if (isUnsafe(found.getAttribute(name) ?? '')) found.removeAttribute(name);
  }
}

/**
 * Whether a field with this name replaces a property that all elements have. Code that reads the form would get the
 * field in its place: with a field named "parentNode", for example, going up from the form to the top of the page would
 * never end.
 */
function hidesMember(name: string): boolean {
  return name in HTMLFormElement.prototype && !HARMLESS_NAMES.has(name);
}

/** If the handler of an element only opens windows, replaces it by a safe one that does the same. */
function keepWindows(element: Element): void {
  const windows = readWindows(element.getAttribute('onclick')!);
  if (!windows?.length) return;
  element.addEventListener('click', (event) => {
    event.preventDefault();
    windows.forEach((names) => window.openWindowSafely?.(...names));
  });
}

/** The address and the name of each window that a handler opens. Answers nothing if the handler does anything else. */
function readWindows(handler: string): [url: string, name?: string][] | undefined {
  const windows: [url: string, name?: string][] = [];
  let rest = handler;
  for (let call = WINDOW_OPEN.exec(rest); call; call = WINDOW_OPEN.exec(rest)) {
    const [all, url = call[2], , name = call[4]] = call;
    windows.push(name === undefined ? [unescape(url)] : [unescape(url), unescape(name)]);
    rest = rest.slice(all.length);
    if (!STATEMENT_END.test(rest)) return undefined;
    rest = rest.replace(/^\s*;/, '');
  }
  return REST.test(rest) ? windows : undefined;
}

function unescape(text: string): string {
  return text.replace(/\\(.)/g, '$1');
}
