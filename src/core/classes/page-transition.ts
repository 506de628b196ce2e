import { type Animation, createAnimation, type TransitionOptions } from '@/core/ionic';

const DURATION = 540;
const EASING = 'cubic-bezier(0.32,0.72,0,1)';
const CENTER = '0%';
const OFF_OPACITY = 0.8;
const BACKGROUND = 'var(--ion-background-color)';

const PAGE_PARTS = 'ion-header > *:not(ion-toolbar), ion-footer > *';
/** What a page with tabs has in place of a content. */
const BELOW_HEADER = ':scope > :not(ion-header, ion-footer)';
const INNER_PAGE = '.ion-page, ion-nav, ion-tabs';

type Movement = [from: string, to: string];

/** Where things rest while off the screen; mirrored for right-to-left pages. */
interface Positions {
  offRight: string;
  offLeft: string;
  /** Fully out, on the side where back takes a page. */
  outRight: string;
  outLeft: string;
  /** The text of the back button, before it comes and after it went. */
  textFrom: string;
  textTo: string;
}

const POSITIONS: Record<'ltr' | 'rtl', Positions> = {
  ltr: { offRight: '99.5%', offLeft: '-33%', outRight: '100%', outLeft: '-100%', textFrom: '100px', textTo: '124px' },
  rtl: { offRight: '-99.5%', offLeft: '33%', outRight: '-100%', outLeft: '100%', textFrom: '-100px', textTo: '-124px' },
};

/** The app's animation of every page that comes or goes. */
export function kestroTransitionAnimation(navigation: HTMLElement, options: TransitionOptions): Animation {
  const positions = POSITIONS[document.dir === 'rtl' ? 'rtl' : 'ltr'];
  const back = options.direction === 'back';
  const { enteringEl: entering, leavingEl: leaving } = options;
  const root = createAnimation()
    .addElement(entering)
    .duration(matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : options.duration ?? DURATION)
    .easing(options.easing ?? EASING)
    .fill('both')
    .beforeRemoveClass('ion-page-invisible');

  if (leaving) root.addAnimation([createAnimation().addElement(navigation), ...uncover([entering, leaving])]);

  root.addAnimation(enterContent(entering, back, positions));
  const effect = transitionEffect(entering);
  if (effect) {
    if (!effect.cover || !effect.shadow) return root;
    root.addAnimation(shadeContent(effect, [0, 0.1], [0.03, 0.7]));
  }
  toolbarsOf(entering).forEach((toolbar) => root.addAnimation(enterToolbar(toolbar, back, positions, hasCollapsibleHeader(entering))));

  if (leaving) {
    root.addAnimation(leaveContent(root, leaving, back, positions));
    const leavingEffect = transitionEffect(leaving);
    if (leavingEffect) root.addAnimation(shadeContent(leavingEffect, [0.1, 0], [0.7, 0.03]));
    toolbarsOf(leaving).forEach((toolbar) => root.addAnimation(leaveToolbar(toolbar, back, positions)));
  }

  return root;
}

/**
 * Only what is on a page moves: with its background, it would hide the other page until the end.
 * What is in a footer takes the background with it, and leaves no shadow behind.
 */
function uncover(pages: HTMLElement[]): Animation[] {
  const footers = pages.flatMap((page) => [...page.querySelectorAll<HTMLElement>(':scope > ion-footer')]);
  return [
    createAnimation().addElement(pages).fromTo('backgroundColor', 'transparent', 'transparent'),
    createAnimation().addElement(footers).fromTo('boxShadow', 'none', 'none'),
    createAnimation().addElement(footers.flatMap(({ children }) => [...children])).fromTo('backgroundColor', BACKGROUND, BACKGROUND),
  ];
}

function enterContent(page: HTMLElement, back: boolean, { offLeft, offRight }: Positions): Animation {
  const animation = animateContent(page).beforeClearStyles(['opacity']);
  if (!back) return slideContent(page, animation, [offRight, CENTER]);
  return slideContent(page, animation, [offLeft, CENTER]).fromTo('opacity', OFF_OPACITY, 1);
}

function leaveContent(root: Animation, page: HTMLElement, back: boolean, positions: Positions): Animation {
  const animation = animateContent(page);
  // a swipe back has moved the page already: go on from there
  const moved = !!contentOf(page)?.style.transform;
  if (!back) {
    animation.fromTo('opacity', 1, OFF_OPACITY);
    return moved ? animation.to('transform', translate(positions.outLeft)) : slideContent(page, animation, [CENTER, positions.offLeft]);
  }

  const element = page.classList.contains('ion-page') ? page : page.querySelector<HTMLElement>(INNER_PAGE) ?? page;
  root.afterAddWrite(() => {
    // the kit takes this class away when a page comes back: who goes up to a page that was never open leaves one behind
    if (root.getDirection() === 'normal') element.classList.add('ion-page-hidden');
  });
  if (moved) return animation.to('transform', translate(positions.outRight)).fromTo('opacity', 1, OFF_OPACITY);
  return slideContent(page, animation.beforeClearStyles(['opacity']), [CENTER, positions.outRight]);
}

/** The large title above tabs has a transformation of its own, and no background. */
function slideContent(page: HTMLElement, animation: Animation, movement: Movement): Animation {
  if (contentOf(page) || !toolbarsOf(page).length) return slide(animation, movement);
  return animation.fromTo('translate', ...movement).fromTo('backgroundColor', BACKGROUND, BACKGROUND);
}

/** Animates what lies below the toolbars: the content or the tabs, with the bars, or the page inside when there is nothing of that. */
function animateContent(page: HTMLElement): Animation {
  const content = contentOf(page);
  const bars = page.querySelectorAll<HTMLElement>(scoped(PAGE_PARTS));
  const animation = createAnimation().beforeAddClass('animating').afterRemoveClass('animating');
  if (!content && !bars.length && !toolbarsOf(page).length) {
    return animation.addElement(page.querySelector(scoped(INNER_PAGE)) ?? []);
  }
  return animation.addElement(content ?? page.querySelectorAll<HTMLElement>(BELOW_HEADER)).addElement(bars);
}

/** The parts of the content that darken a page lying below another one. */
function transitionEffect(page: HTMLElement): { element: HTMLElement; cover: HTMLElement | null; shadow: HTMLElement | null } | undefined {
  const content = contentOf(page);
  const element = content && inside(content).querySelector<HTMLElement>('.transition-effect');
  if (!element) return undefined;
  return { element, cover: element.querySelector('.transition-cover'), shadow: element.querySelector('.transition-shadow') };
}

function shadeContent(effect: NonNullable<ReturnType<typeof transitionEffect>>, cover: [number, number], shadow: [number, number]): Animation {
  return createAnimation()
    .addElement(effect.element)
    .beforeStyles({ opacity: '1', display: 'block' })
    .afterClearStyles(['opacity', 'display'])
    .addAnimation([
      createAnimation().addElement(effect.cover ?? []).fromTo('opacity', ...cover),
      createAnimation().addElement(effect.shadow ?? []).fromTo('opacity', ...shadow),
    ]);
}

function toolbarParts(toolbar: HTMLElement) {
  const backButton = toolbar.querySelector<HTMLElement>('ion-back-button');
  const animate = (elements: Element | NodeListOf<HTMLElement> | null) => createAnimation().addElement(elements ?? []);
  return {
    title: animate(toolbar.querySelector('ion-title')),
    buttons: animate(toolbar.querySelectorAll('ion-buttons, [menuToggle]')),
    items: animate(toolbar.querySelectorAll(scoped('*:not(ion-title):not(ion-buttons):not([menuToggle])'))),
    background: animate(inside(toolbar).querySelector('.toolbar-background')),
    backButton: animate(backButton),
    backButtonText: animate(backButton && inside(backButton).querySelector('.button-text')),
  };
}

function enterToolbar(toolbar: HTMLElement, back: boolean, positions: Positions, keepTitle: boolean): Animation {
  const { title, buttons, items, background, backButton, backButtonText } = toolbarParts(toolbar);
  const parts = [title, buttons, items, background, backButton, backButtonText];
  buttons.fromTo('opacity', 0.01, 1);
  items.fromTo('opacity', 0.01, 1);
  backButton.fromTo('opacity', 0.01, 1);

  const from = back ? positions.offLeft : positions.offRight;
  slide(items, [from, CENTER]);
  if (back || !keepTitle) slide(title, [from, CENTER]).fromTo('opacity', 0.01, 1);
  if (!back) {
    background.beforeClearStyles(['opacity', 'transform']).fromTo('opacity', 0.01, 'var(--opacity)');
    slide(backButtonText, [positions.textFrom, '0px']);
  }
  return createAnimation().addElement(toolbar).addAnimation(parts);
}

function leaveToolbar(toolbar: HTMLElement, back: boolean, positions: Positions): Animation {
  const { title, buttons, items, background, backButton, backButtonText } = toolbarParts(toolbar);
  const parts = [title, buttons, items, background, backButton, backButtonText];
  backButton.fromTo('opacity', 0.99, 0);
  buttons.fromTo('opacity', 0.99, 0);
  items.fromTo('opacity', 0.99, 0);
  title.fromTo('opacity', 0.99, 0);

  const to = back ? positions.outRight : positions.offLeft;
  slide(title, [CENTER, to]);
  slide(items, [CENTER, to]);
  if (back) {
    background.beforeClearStyles(['opacity', 'transform']).fromTo('opacity', 'var(--opacity)', 0);
    slide(backButtonText, ['0px', positions.textTo]);
  } else {
    // the page stays below the new one, and must be whole when it comes back
    title.afterClearStyles(['transform', 'opacity']);
    items.afterClearStyles(['transform', 'opacity']);
    backButton.afterClearStyles(['opacity']);
    buttons.afterClearStyles(['opacity']);
  }
  return createAnimation().addElement(toolbar).addAnimation(parts);
}

const slide = (animation: Animation, [from, to]: Movement): Animation => animation.fromTo('transform', translate(from), translate(to));
const translate = (x: string): string => `translateX(${x})`;
const inside = (element: HTMLElement): ParentNode => element.shadowRoot ?? element;
/** The same selectors, for direct children only. */
const scoped = (selectors: string): string => selectors.split(',').map((selector) => `:scope > ${selector.trim()}`).join(', ');
const contentOf = (page: HTMLElement): HTMLElement | null => page.querySelector(':scope > ion-content');
const toolbarsOf = (page: HTMLElement): NodeListOf<HTMLElement> => page.querySelectorAll(':scope > ion-header > ion-toolbar');
const hasCollapsibleHeader = (page: HTMLElement): boolean => !!page.querySelector(':scope > ion-header[collapsible]');
