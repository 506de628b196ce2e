import { type Animation, createAnimation, type TransitionOptions } from '@/core/ionic';

const DURATION = 540;
const EASING = 'cubic-bezier(0.32,0.72,0,1)';
const CENTER = '0%';
const OFF_OPACITY = 0.8;
const BACKGROUND = 'var(--ion-background-color)';

const PAGE_PARTS = 'ion-header > *:not(ion-toolbar), ion-footer > *';
/** The part of a page below its header. Pages with tabs have no `ion-content` of their own, but this. */
const BELOW_HEADER = ':scope > :not(ion-header, ion-footer)';
const INNER_PAGE = '.ion-page, ion-nav, ion-tabs';

type Movement = [from: string, to: string];

/** Where elements are when they are off the screen. Mirrored in languages that are written from right to left. */
interface Positions {
  offRight: string;
  offLeft: string;
  /** Completely off the screen, on the side to which a page leaves when the user goes back. */
  outRight: string;
  outLeft: string;
  /** The text of the back button before it appears, and after it has disappeared. */
  textFrom: string;
  textTo: string;
}

const POSITIONS: Record<'ltr' | 'rtl', Positions> = {
  ltr: { offRight: '99.5%', offLeft: '-33%', outRight: '100%', outLeft: '-100%', textFrom: '100px', textTo: '124px' },
  rtl: { offRight: '-99.5%', offLeft: '33%', outRight: '-100%', outLeft: '100%', textFrom: '-100px', textTo: '-124px' },
};

/** The animation with which the app opens and closes pages. */
export function kestroTransitionAnimation(navigation: HTMLElement, options: TransitionOptions): Animation {
  const positions = POSITIONS[document.dir === 'rtl' ? 'rtl' : 'ltr'];
  const back = options.direction === 'back';
  const { enteringEl: entering, leavingEl: leaving } = options;
  const root = createAnimation()
    .addElement(entering)
    .duration(matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : (options.duration ?? DURATION))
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
  toolbarsOf(entering).forEach((toolbar) =>
    root.addAnimation(enterToolbar(toolbar, back, positions, hasCollapsibleHeader(entering))),
  );

  if (leaving) {
    root.addAnimation(leaveContent(root, leaving, back, positions));
    const leavingEffect = transitionEffect(leaving);
    if (leavingEffect) root.addAnimation(shadeContent(leavingEffect, [0.1, 0], [0.7, 0.03]));
    toolbarsOf(leaving).forEach((toolbar) => root.addAnimation(leaveToolbar(toolbar, back, positions)));
  }

  return root;
}

/**
 * Makes the background of the pages transparent during the animation. Otherwise, the background of one page would hide
 * the other page until the end. Footers keep a background behind their content, but have no shadow.
 */
function uncover(pages: HTMLElement[]): Animation[] {
  const footers = pages.flatMap((page) => [...page.querySelectorAll<HTMLElement>(':scope > ion-footer')]);
  return [
    createAnimation().addElement(pages).fromTo('backgroundColor', 'transparent', 'transparent'),
    createAnimation().addElement(footers).fromTo('boxShadow', 'none', 'none'),
    createAnimation()
      .addElement(footers.flatMap(({ children }) => [...children]))
      .fromTo('backgroundColor', BACKGROUND, BACKGROUND),
  ];
}

function enterContent(page: HTMLElement, back: boolean, { offLeft, offRight }: Positions): Animation {
  const animation = animateContent(page).beforeClearStyles(['opacity']);
  if (!back) return slideContent(page, animation, [offRight, CENTER]);
  return slideContent(page, animation, [offLeft, CENTER]).fromTo('opacity', OFF_OPACITY, 1);
}

function leaveContent(root: Animation, page: HTMLElement, back: boolean, positions: Positions): Animation {
  const animation = animateContent(page);
  // The user has swiped back and thereby moved the page, so the animation goes on from there.
  const moved = !!contentOf(page)?.style.transform;
  if (!back) {
    animation.fromTo('opacity', 1, OFF_OPACITY);
    return moved
      ? animation.to('transform', translate(positions.outLeft))
      : slideContent(page, animation, [CENTER, positions.offLeft]);
  }

  const element = page.classList.contains('ion-page') ? page : (page.querySelector<HTMLElement>(INNER_PAGE) ?? page);
  root.afterAddWrite(() => {
    // When the user goes up to a page that was never open before, Ionic 9.0.5 keeps the page that is left, which would
    // stay visible. It can be hidden here in any case, as Ionic removes this class when the page is shown again.
    if (root.getDirection() === 'normal') element.classList.add('ion-page-hidden');
  });
  if (moved) return animation.to('transform', translate(positions.outRight)).fromTo('opacity', 1, OFF_OPACITY);
  return slideContent(page, animation.beforeClearStyles(['opacity']), [CENTER, positions.outRight]);
}

/**
 * Moves the content of a page. The large title above tabs is left out, as it has a transformation of its own and no
 * background.
 */
function slideContent(page: HTMLElement, animation: Animation, movement: Movement): Animation {
  if (contentOf(page) || !toolbarsOf(page).length) return slide(animation, movement);
  return animation.fromTo('translate', ...movement).fromTo('backgroundColor', BACKGROUND, BACKGROUND);
}

/**
 * Animates everything below the toolbars: the content or the tabs, and the bars. If a page has none of these, the page
 * inside it is animated.
 */
function animateContent(page: HTMLElement): Animation {
  const content = contentOf(page);
  const bars = page.querySelectorAll<HTMLElement>(scoped(PAGE_PARTS));
  const animation = createAnimation().beforeAddClass('animating').afterRemoveClass('animating');
  if (!content && !bars.length && !toolbarsOf(page).length) {
    return animation.addElement(page.querySelector(scoped(INNER_PAGE)) ?? []);
  }
  return animation.addElement(content ?? page.querySelectorAll<HTMLElement>(BELOW_HEADER)).addElement(bars);
}

/** The elements of the content that darken a page while another one lies on top of it. */
function transitionEffect(
  page: HTMLElement,
): { element: HTMLElement; cover: HTMLElement | null; shadow: HTMLElement | null } | undefined {
  const content = contentOf(page);
  const element = content && inside(content).querySelector<HTMLElement>('.transition-effect');
  if (!element) return undefined;
  return {
    element,
    cover: element.querySelector('.transition-cover'),
    shadow: element.querySelector('.transition-shadow'),
  };
}

function shadeContent(
  effect: NonNullable<ReturnType<typeof transitionEffect>>,
  cover: [number, number],
  shadow: [number, number],
): Animation {
  return createAnimation()
    .addElement(effect.element)
    .beforeStyles({ opacity: '1', display: 'block' })
    .afterClearStyles(['opacity', 'display'])
    .addAnimation([
      createAnimation()
        .addElement(effect.cover ?? [])
        .fromTo('opacity', ...cover),
      createAnimation()
        .addElement(effect.shadow ?? [])
        .fromTo('opacity', ...shadow),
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
    // The page stays in the background, and must show its title again when the user comes back.
    title.afterClearStyles(['transform', 'opacity']);
    items.afterClearStyles(['transform', 'opacity']);
    backButton.afterClearStyles(['opacity']);
    buttons.afterClearStyles(['opacity']);
  }
  return createAnimation().addElement(toolbar).addAnimation(parts);
}

const slide = (animation: Animation, [from, to]: Movement): Animation =>
  animation.fromTo('transform', translate(from), translate(to));
const translate = (x: string): string => `translateX(${x})`;
const inside = (element: HTMLElement): ParentNode => element.shadowRoot ?? element;
/** Limits selectors to direct children. */
const scoped = (selectors: string): string =>
  selectors
    .split(',')
    .map((selector) => `:scope > ${selector.trim()}`)
    .join(', ');
const contentOf = (page: HTMLElement): HTMLElement | null => page.querySelector(':scope > ion-content');
const toolbarsOf = (page: HTMLElement): NodeListOf<HTMLElement> =>
  page.querySelectorAll(':scope > ion-header > ion-toolbar');
const hasCollapsibleHeader = (page: HTMLElement): boolean => !!page.querySelector(':scope > ion-header[collapsible]');
