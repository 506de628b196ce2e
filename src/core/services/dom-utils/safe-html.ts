import createCleaner, { type Config } from 'dompurify';
import { convertToElement } from './html';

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

/** Attributes that run something, make an element another one, or let a form replace the app. All the others stay, as far as their addresses are harmless. */
const UNSAFE_ATTRIBUTES = /^(?:on.*|srcdoc|http-equiv|formaction|formtarget|is|sanitize|icon)$/;

/** Elements whose names become properties of the document, in the place of what is called so. */
const NAMED_IN_DOCUMENT = ['embed', 'form', 'iframe', 'img', 'object'].map((tag) => `${tag}[id], ${tag}[name]`).join();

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
  element.querySelectorAll('[onclick]').forEach((opener) => keepWindows(opener));
  cleaner.sanitize(element);
  cleanMore(element);
  return element;
}

/** What the library knows nothing of. It could be asked to call back for each attribute, but then it takes many times as long. */
function cleanMore(element: HTMLElement): void {
  const removeWhere = (selector: string, names: string[], isUnsafe: (value: string) => boolean): void => {
    for (const found of element.querySelectorAll(selector)) {
      for (const name of names) if (isUnsafe(found.getAttribute(name) ?? '')) found.removeAttribute(name);
    }
  };
  removeWhere(NAMED_IN_DOCUMENT, ['id', 'name'], (name) => name in document);
  // what these load becomes a part of the page
  removeWhere('use', ['href', 'xlink:href'], (address) => !address.startsWith('#'));
  removeWhere('ion-icon', ['src'], (address) => !ICON.test(address));
  element.querySelectorAll('style').forEach((style) => { style.textContent = keepInside(style.textContent); });
  element.querySelectorAll('iframe').forEach((frame) => {
    if (frame.allow) frame.allow = frame.allow.replace(ALLOWED_TO_APP, '');
  });
  element.querySelectorAll('form').forEach((form) => {
    form.setAttribute('target', '_blank'); // sent, it would replace the app
    form.removeAttribute('rel'); // the same could the page that it opens, if this says so
  });
}

/** Lets the rules of a style sheet hold only in the element around it. They could hide the app's own buttons. */
function keepInside(css: string): string {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css); // as text it could end the block that it is put into
  const rules = [...sheet.cssRules].map(({ cssText }) => cssText);
  return rules.map((rule) => (rule.startsWith('@scope {') ? rule : `@scope { ${rule} }`)).join(' ');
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
