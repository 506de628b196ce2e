import createCleaner, { type Config } from 'dompurify';
import { convertToElement } from './html';
import { keepInside } from './safe-styles';

declare global {
  interface Window {
    /** Opens an address the app's way, for content of sites and for the device. */
    openWindowSafely?: (url: string, name?: string) => void;
  }
}

/** Elements that texts need beyond those that the library knows to be harmless. */
const MORE_TAGS = [
  'iframe', 'object', 'embed', 'param', 'use', 'semantics', 'annotation', 'mprescripts', 'none',
  'ion-icon', // stands in texts that the app has prepared
];

/**
 * Attributes that run something, make an element another one, give it the looks of a component, or let a form replace the app. All the
 * others stay, as far as their addresses are harmless.
 */
const UNSAFE_ATTRIBUTES = /^(?:on.*|_ng.*|srcdoc|http-equiv|formaction|formtarget|is|sanitize|icon)$/;

/** With these, a button lets a part of the text cover the whole app. */
const OVERLAY_ATTRIBUTES = ['popover', 'popovertarget', 'popovertargetaction', 'command', 'commandfor'];

/** Elements whose names become properties of the document, in the place of what is called so. */
const NAMED_IN_DOCUMENT = ['embed', 'form', 'iframe', 'img', 'object'].map((tag) => `${tag}[id], ${tag}[name]`).join();

/** Elements that their form has as properties, by the names and ids that they have. */
const FIELDS = ['button', 'fieldset', 'img', 'input', 'object', 'output', 'select', 'textarea'].map((tag) => `${tag}[id], ${tag}[name]`).join();

/** Common names of fields. In their place, forms have nothing that a reader relies on. */
const HARMLESS_NAMES = new Set([
  'action', 'autocomplete', 'dir', 'encoding', 'hidden', 'id', 'lang', 'length', 'method', 'name', 'part', 'prefix', 'rel', 'reset', 'role',
  'slot', 'submit', 'target', 'title', 'translate', 'when',
]);

/** What the user has allowed the app. Browsers don't ask again before they let a framed page have it, if only the frame says so. */
const ALLOWED_TO_APP = /(?:^|;)\s*(?:camera|microphone|geolocation)\b[^;]*/gi;

/** Where the app's own icons lie. */
const ICON = /^(?:assets|svg)\/(?:[\w-]+\/)*[\w-]+\.svg$/;

/** The one call that a text's own handlers may make: `window.open('address', 'name')`, with more behind the name or without it. */
const TEXT = /'((?:[^'\\]|\\.)*)'|"((?:[^"\\]|\\.)*)"/.source;
const WINDOW_OPEN = new RegExp(`^\\s*(?:javascript:)?\\s*(?:return\\s+)?(?:window\\.)?open\\(\\s*(?:${TEXT})\\s*(?:,\\s*(?:${TEXT})\\s*(?:,[^()]*)?)?\\)`);
const STATEMENT_END = /^\s*(?:;|$)/;
const REST = /^\s*(?:return\s+(?:false|true)\s*;?\s*)?$/;

const CONFIG: Config = {
  IN_PLACE: true,
  ADD_TAGS: MORE_TAGS,
  ADD_ATTR: (name) => !UNSAFE_ATTRIBUTES.test(name),
  FORBID_ATTR: OVERLAY_ATTRIBUTES,
  ALLOW_UNKNOWN_PROTOCOLS: true, // where a link may lead is decided when it is followed
  SANITIZE_DOM: false, // it would take the names of fields, too
  SAFE_FOR_XML: false, // for texts that are parsed again, and it would take HTML in data attributes
};

const cleaner = createCleaner(window);
cleaner.setConfig(CONFIG);

/**
 * Parses a text of a site or a person into an element in which nothing can run any more. Whatever puts such texts on the page by itself
 * takes them from here; `core-format-text` does.
 */
export function toSafeElement(html: string): HTMLElement {
  const element = convertToElement(html);
  if (!html.includes('<')) return element; // most names and the like
  removeWhere(element, FIELDS, ['id', 'name'], hidesMember);
  element.querySelectorAll('[onclick]').forEach((opener) => keepWindows(opener));
  cleaner.sanitize(element);
  cleanMore(element);
  return element;
}

/** What the library knows nothing of. It could be asked to call back for each attribute, but then it takes many times as long. */
function cleanMore(element: HTMLElement): void {
  removeWhere(element, NAMED_IN_DOCUMENT, ['id', 'name'], (name) => name in document);
  // what these load becomes a part of the page
  removeWhere(element, 'use', ['href', 'xlink:href'], (address) => !address.startsWith('#'));
  removeWhere(element, 'ion-icon', ['src'], (address) => !ICON.test(address));
  // browsers would fill in what the user has saved for the app
  removeWhere(element, 'input', ['type'], (type) => type.trim().toLowerCase() === 'password');
  element.querySelectorAll('style').forEach((style) => { style.textContent = keepInside(style.textContent); });
  element.querySelectorAll('iframe').forEach((frame) => {
    if (frame.allow) frame.allow = frame.allow.replace(ALLOWED_TO_APP, '');
  });
  element.querySelectorAll('form').forEach((form) => {
    form.setAttribute('target', '_blank'); // sent, it would replace the app
    form.removeAttribute('rel'); // the same could the page that it opens, if this says so
  });
}

function removeWhere(element: HTMLElement, selector: string, names: string[], isUnsafe: (value: string) => boolean): void {
  for (const found of element.querySelectorAll(selector)) {
    for (const name of names) if (isUnsafe(found.getAttribute(name) ?? '')) found.removeAttribute(name);
  }
}

/**
 * Whether a field of this name takes the place of something that all elements have. Who reads or changes the form would be misled: the
 * `parentNode` of a form that has a field of that name is a part of it, and a walk to the top would never end.
 */
function hidesMember(name: string): boolean {
  return name in HTMLFormElement.prototype && !HARMLESS_NAMES.has(name);
}

/** Lets an element go on opening the windows that its handler opened. */
function keepWindows(element: Element): void {
  const windows = readWindows(element.getAttribute('onclick')!);
  if (!windows?.length) return;
  element.addEventListener('click', (event) => {
    event.preventDefault();
    windows.forEach((names) => window.openWindowSafely?.(...names));
  });
}

/** Address and name of each window that a handler opens, or nothing when it does anything else. */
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
