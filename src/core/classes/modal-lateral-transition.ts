/*
 * Builds the animations that slide a side panel in and out while its backdrop fades. Both exported
 * functions pass their opacities and a slide callback to one shared builder, which looks up the
 * parts in the modal's shadow root and plays them together under one duration and easing.
 */
import { createAnimation, type Animation } from '@/core/ionic';
import { CorePlatform } from '@/core/services/platform';

/** Animates a side panel and its backdrop. */
function lateralTransition(
  modal: HTMLElement,
  backdropOpacity: [number, number],
  slide: (panel: Animation, offset: string) => void,
): Animation {
  const part = (selector: string): Animation => {
    const animation = createAnimation();
    const element = modal.shadowRoot?.querySelector(selector);
    // Without a match the animation simply has no element, so the other part can still play.
    return element ? animation.addElement(element) : animation;
  };
  const panel = part('.modal-wrapper');
  // In right-to-left languages the screen ends on the left, hence the negative offset.
  slide(panel, CorePlatform.isRTL ? '-100%' : '100%');

  return createAnimation()
    .addElement(modal)
    .easing('cubic-bezier(0.36,0.66,0.04,1)')
    .duration(300)
    .addAnimation([part('ion-backdrop').fromTo('opacity', ...backdropOpacity), panel]);
}

/** A side modal slides in from the end of the screen. */
export function CoreModalLateralTransitionEnter(modal: HTMLElement): Animation {
  return lateralTransition(modal, [0.01, 0.4], (panel, offset) =>
    panel.fromTo('transform', `translateX(${offset})`, 'translateX(0)').fromTo('opacity', 0.8, 1),
  );
}

/** A side modal slides out again. */
export function CoreModalLateralTransitionLeave(modal: HTMLElement): Animation {
  return lateralTransition(modal, [0.4, 0], (panel, offset) =>
    panel.beforeStyles({ opacity: 1 }).fromTo('transform', 'translateX(0)', `translateX(${offset})`),
  );
}
