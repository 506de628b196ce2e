import createCleaner, { type Config } from 'dompurify';
import { CoreTextUtils } from '@/core/services/text-utils';
import { countEnds } from './ended-texts';
import { convertToElement } from './html';
import { limitDrawings } from './safe-drawings';
import { keepInside, limitDepth, limitRules, subjectsOf, unescapeStyle } from './safe-styles';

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
 * user again.
 */
const ALLOWED_TO_APP = /(?:^|;)\s*(?:camera|microphone|geolocation)\b[^;]*/gi;

/** Matches the app's own icons. */
const ICON = /^(?:assets|svg)\/(?:[\w-]+\/)*[\w-]+\.svg$/;

/** How many elements may stand within each other. With some hundreds, a simple style is enough to end the app. */
const MAX_LEVELS = 200;
/** Matches elements inside as many, and none inside those, as each gives way to its words at once. */
const insideLevels = (levels: number): string => `:scope${' > *'.repeat(levels + 1)}`;
const TOO_DEEP = `${insideLevels(MAX_LEVELS)}, marquee marquee:not(marquee marquee marquee)`;

/** The same for a text with which the app has ended, and what is left out of it. */
const FEW_LEVELS = 12;
const HEAVY = 'style, svg';

/** Matches where the name of a property begins. */
const NAME = /(?<![-\w])/.source;
/** Matches columns, and readings of characters. */
const SLOW = /(?:all|column(?:s|-count|-width)):|display: [^;]*(?:ruby|inherit|\()/.source;
const SLOW_ELEMENTS = 'ruby, rt';
/** Matches boxes in a line or beside it. */
const BOX = /float: (?!none)|display: [^;]*inline-|position: [^;]*(?:absolute|fixed|inherit|\()/.source;

/** How many elements that are hard to lay out may always stand within each other. */
const MAX_HARD = 6;
/**
 * Elements that are hard to lay out, how many of them may stand within each other in a text with few levels, and which are
 * so without a style of their own. With columns or the readings of characters, browsers need far longer for each level,
 * and the app would never answer again. With boxes in a line or beside it, some dozens end the app on phones, and a few
 * do so if there are many other levels.
 */
const HARD = [
  { most: MAX_HARD, style: new RegExp(`${NAME}(?:${SLOW})`), elements: SLOW_ELEMENTS },
  {
    most: 16,
    style: new RegExp(`${NAME}(?:${SLOW}|${BOX})`),
    elements: `${SLOW_ELEMENTS}, button, .btn, .button, [class*="float"], [class*="vela_image_button"]`,
  },
];
/** Matches elements inside so many others. */
const insideOf = (levels: number): string => `${'* > '.repeat(levels)}*`;
const DEEP = insideOf(MAX_HARD);
const MANY_LEVELS = insideOf(64);
const PLAIN = Object.entries({ columns: 'auto', float: 'none', display: 'inline', position: 'static' });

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
  FORBID_ATTR: OVERLAY_ATTRIBUTES,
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
  const element = convertToElement(ends > 1 ? CoreTextUtils.removeTags(html) : html);
  makeSafe(element, ends > 0);
  return element;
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
    element.querySelectorAll(insideLevels(FEW_LEVELS)).forEach((deep) => deep.replaceWith(deep.textContent));
  }
  cleanMore(element);
  limitDrawings(element);
}

/**
 * Removes what the library doesn't know to be dangerous. This isn't done in the library's hooks for attributes, as they
 * would take many times as long.
 */
function cleanMore(element: HTMLElement): void {
  for (const deep of element.querySelectorAll(TOO_DEEP)) deep.replaceWith(deep.textContent);
  removeWhere(element, NAMED_IN_DOCUMENT, ['id', 'name'], (name) => name in document);
  // The elements that `use` loads become a part of the page.
  removeWhere(element, 'use', ['href', 'xlink:href'], (address) => !address.startsWith('#'));
  removeWhere(element, 'ion-icon', ['src'], (address) => !ICON.test(address));
  // The browser would fill such fields with passwords that it has saved for the app.
  removeWhere(element, 'input', ['type'], (type) => type.trim().toLowerCase() === 'password');
  removeWhere(element, '[style], [media], [sizes]', ['style', 'media', 'sizes'], isTooDeep);
  // in drawings and formulas, browsers read most attributes as styles
  for (const drawn of element.querySelectorAll('svg, svg *, math, math *'))
    for (const { name, value } of [...drawn.attributes]) if (isTooDeep(value)) drawn.removeAttribute(name);
  element.querySelectorAll('style').forEach((style) => {
    const css = keepInside(style.textContent);
    style.textContent = showsElements(css) ? '' : css;
  });
  const rules = limitRules(element);
  if (element.querySelector(DEEP)) limitHard(element, rules);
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

function limitHard(element: HTMLElement, rules: Partial<CSSStyleRule>[]): void {
  const styled = [...element.querySelectorAll<HTMLElement>('[style]')];
  const looks = rules.map((rule) => rule.style?.cssText ?? '');
  const hasManyLevels = !!element.querySelector(MANY_LEVELS);
  for (const { most, style, elements } of HARD) {
    const subjects = rules.filter((_, index) => style.test(looks[index])).flatMap(subjectsOf);
    const hard = new Set(element.querySelectorAll<HTMLElement>([elements, ...new Set(subjects)].join()));
    for (const found of styled) if (style.test(found.style.cssText)) hard.add(found);
    for (const inner of hard) {
      let level = 0;
      for (let outer: HTMLElement | null = inner; outer; outer = outer.parentElement) if (hard.has(outer)) level++;
      if (level > (hasManyLevels ? MAX_HARD : most))
        for (const [name, value] of PLAIN) inner.style.setProperty(name, value, 'important');
    }
  }
}

const isTooDeep = (style: string): boolean => limitDepth(style) !== style || showsElements(style);

/** In Firefox, elements can have others as their background. If these have others in turn, it would never end. */
const showsElements = (style: string): boolean => /-moz-element/i.test(unescapeStyle(style));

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
