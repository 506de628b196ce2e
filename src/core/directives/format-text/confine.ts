/** With these properties, an element can cover what comes after its text, or be drawn outside of it. */
const COVERS = [
  'position',
  'z-index',
  'opacity',
  'transform',
  'translate',
  'rotate',
  'scale',
  'offset',
  'perspective',
  'filter',
  'backdrop-filter',
  'mix-blend-mode',
  'isolation',
  'will-change',
  'contain',
  'mask',
  'clip-path',
  'box-shadow',
  'outline',
  'overflow(?!-wrap)',
  // a negative margin can draw the element over what comes before its text
  'margin[^:]*:[^;]*(?:- ?[\\d.]|var\\()',
  // these draw beyond the element, for example over the name of the author
  'border-image(?:-source)?: (?!initial|none)',
  'text-shadow: (?!none)',
  'text-underline-offset',
  '-webkit-box-reflect',
  '-webkit-text-stroke[^:]*: (?!0px)',
  'line-height: 0',
];
const IS_COVERING = new RegExp(`(?:^|; )(?:${COVERS.join('|')})`);

/**
 * Elements that can cover the page without such a style: by themselves, or with names that the app's pages and dialogs,
 * the player of videos or the renderer of formulas use.
 */
const COVERING =
  'style, dialog, .ion-page, [class*="sc-ion-"], svg[overflow], .vjs-fullscreen, .MathJax_Menu, [id^="MathJax_"]';

/**
 * Keeps the elements of a text inside its own area. Otherwise, a text could cover the page, for example with a question
 * that looks like one of the app.
 */
export function confine(container: HTMLElement): void {
  const styled = Array.from(container.querySelectorAll<HTMLElement>('[style]'));
  if (!container.querySelector(COVERING) && !styled.some(({ style }) => IS_COVERING.test(style.cssText))) return;

  // created in the document of the text, where nothing loads yet
  const outer = container.ownerDocument.createElement('div');
  // Two elements are needed, as a style sheet in the text can also change the element directly around it.
  const inner = container.ownerDocument.createElement('div');
  Object.assign(outer.style, { overflow: 'auto', contain: 'layout' });
  inner.append(...container.childNodes);
  outer.append(inner);
  container.append(outer);
}
