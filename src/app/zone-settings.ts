export {};

declare global {
  interface Window {
    __Zone_ignore_on_properties?: { target: object; ignoreProperties: string[] }[];
  }
}

/** What scripts of sites may set to change what is shown. */
const USED = [
  'onblur', 'onchange', 'onclick', 'onerror', 'onfocus', 'oninput', 'onkeydown', 'onkeyup', 'onload', 'onmousedown', 'onmouseup', 'onpointerdown',
  'onpointerup', 'onscroll', 'onsubmit', 'ontouchend', 'ontouchstart',
];

const getHandlers = (target: object): string[] => Object.getOwnPropertyNames(target).filter((name) => name.startsWith('on'));
const ignore = (target: object, names: string[]) => ({ target, ignoreProperties: names.map((name) => name.slice(2)) });

// The framework's library for zones wraps some 450 such properties at each start, which takes longer than all else that it does. What is set
// to the others still runs, but the view doesn't follow by itself.
window.__Zone_ignore_on_properties = [
  ...[window, Document.prototype, SVGElement.prototype].map((target) => ignore(target, getHandlers(target))),
  ignore(HTMLElement.prototype, getHandlers(HTMLElement.prototype).filter((name) => !USED.includes(name))),
];
