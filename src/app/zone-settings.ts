export {};

declare global {
  interface Window {
    __Zone_ignore_on_properties?: { target: object; ignoreProperties: string[] }[];
  }
}

/** Properties that scripts of sites may set to functions which change what is shown. */
const USED = [
  'onblur',
  'onchange',
  'onclick',
  'onerror',
  'onfocus',
  'oninput',
  'onkeydown',
  'onkeyup',
  'onload',
  'onmousedown',
  'onmouseup',
  'onpointerdown',
  'onpointerup',
  'onscroll',
  'onsubmit',
  'ontouchend',
  'ontouchstart',
];

const getHandlers = (target: object): string[] =>
  Object.getOwnPropertyNames(target).filter((name) => name.startsWith('on'));
const ignore = (target: object, names: string[]) => ({ target, ignoreProperties: names.map((name) => name.slice(2)) });

// At each start, zone.js 0.15.1 replaces about 450 such properties, which takes longer than everything else that it
// does. So most of them are excluded. Functions that are set to the excluded properties still run, but Angular doesn't
// update the page after them.
window.__Zone_ignore_on_properties = [
  ...[window, Document.prototype, SVGElement.prototype].map((target) => ignore(target, getHandlers(target))),
  ignore(
    HTMLElement.prototype,
    getHandlers(HTMLElement.prototype).filter((name) => !USED.includes(name)),
  ),
];
