/** Properties with which an element is drawn over what comes after its text, or reaches out of it. */
const COVERS = [
  'position', 'z-index', 'opacity', 'transform', 'translate', 'rotate', 'scale', 'offset', 'perspective', 'filter', 'backdrop-filter',
  'mix-blend-mode', 'isolation', 'will-change', 'contain', 'mask', 'clip-path', 'box-shadow', 'outline', 'overflow(?!-wrap)',
  'margin[^:]*:[^;]*(?:- ?[\\d.]|var\\()', // a negative one draws it over what comes before its text
];
const IS_COVERING = new RegExp(`(?:^|; )(?:${COVERS.join('|')})`);

/** What covers without a style of its own: by itself, or as it is called like a part of the app's pages and dialogs. */
const COVERING = 'style, dialog, .ion-page, [class*="sc-ion-"], svg[overflow]';

/** Keeps within a text what could cover the page around it, as with a question that looks like the app's own. */
export function confine(container: HTMLElement): void {
  const styled = Array.from(container.querySelectorAll<HTMLElement>('[style]'));
  if (!container.querySelector(COVERING) && !styled.some(({ style }) => IS_COVERING.test(style.cssText))) return;

  const outer = container.ownerDocument.createElement('div'); // of the same document, where nothing loads yet
  const inner = container.ownerDocument.createElement('div'); // the rules of a style sheet hold for the element around it, too
  Object.assign(outer.style, { overflow: 'auto', contain: 'layout' });
  inner.append(...container.childNodes);
  outer.append(inner);
  container.append(outer);
}
