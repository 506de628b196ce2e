import { findOpenOverlay } from '@/core/singletons/coming-overlays';
import { nameDialog } from '@/core/singletons/dom/names';

const KINDS = ['ActionSheet', 'Alert', 'Loading', 'Modal', 'Popover'];

/**
 * Corrects three faults of dialogs in Ionic 9.0.5. Some have no name for screen readers, so this adds one. When two
 * dialogs close at the same time, the page stays hidden from screen readers and can't be tapped, so this makes it
 * accessible again. And an open dialog makes slow phones slower than it has to.
 */
export function watchOverlays(): void {
  for (const kind of KINDS) {
    document.addEventListener(`ion${kind}DidPresent`, endOpening);
    document.addEventListener(`ion${kind}DidDismiss`, () => setTimeout(releasePage));
  }

  let opener: Element | null = null;
  const name = ({ target }: Event): void => {
    const overlay = target as HTMLElement;
    const isModal = overlay.localName === 'ion-modal';
    const dialog = isModal ? overlay.shadowRoot?.querySelector('[role="dialog"]') : overlay;
    if (!isModal) overlay.role ??= 'dialog';
    if (dialog) nameDialog(dialog, overlay, opener);
    // the list is inside of this element, and screen readers would announce a second one
    overlay.querySelector('ion-select-popover > ion-list')?.setAttribute('role', 'presentation');
  };
  for (const kind of ['Modal', 'Popover']) {
    document.addEventListener(`ion${kind}WillPresent`, (event) => {
      opener = document.activeElement === document.body ? null : document.activeElement;
      name(event);
    });
    // once more after opening, as some headings are only there when their data have loaded
    document.addEventListener(`ion${kind}DidPresent`, name);
  }
}

function releasePage(): void {
  if (findOpenOverlay()) return;
  document.querySelector('ion-app > ion-router-outlet')?.removeAttribute('aria-hidden');
  document.body.classList.remove('backdrop-no-scroll');
}

/**
 * Ends the animation with which a dialog has opened, and keeps what it has led to. Until the dialog closes, it would
 * stay in effect, and browsers would blend the whole screen anew for each frame.
 */
function endOpening({ target }: Event): void {
  const overlay = target as HTMLIonModalElement;
  // such a dialog is also pulled to its size by an animation
  if (overlay.breakpoints) return;
  for (const animation of overlay.shadowRoot?.getAnimations() ?? overlay.getAnimations({ subtree: true })) {
    const { target: part } = animation.effect as KeyframeEffect;
    // what isn't drawn has no styles that could be kept
    if (animation.playState !== 'finished' || !part?.checkVisibility()) continue;
    animation.commitStyles();
    animation.cancel();
  }
}
