import { OVERLAYS } from '@/core/singletons/coming-overlays';
import { nameDialog } from '@/core/singletons/dom/names';

const EVENTS = [
  'ionActionSheetDidDismiss',
  'ionAlertDidDismiss',
  'ionLoadingDidDismiss',
  'ionModalDidDismiss',
  'ionPopoverDidDismiss',
];

/**
 * Corrects two faults of dialogs in Ionic 9.0.5. Some have no name for screen readers, so this adds one. And when two
 * dialogs close at the same time, the page stays hidden from screen readers and can't be tapped, so this makes it
 * accessible again.
 */
export function watchOverlays(): void {
  EVENTS.forEach((name) => document.addEventListener(name, () => setTimeout(releasePage)));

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
  if ([...document.querySelectorAll(OVERLAYS)].some((overlay) => !overlay.classList.contains('overlay-hidden'))) return;
  document.querySelector('ion-app > ion-router-outlet')?.removeAttribute('aria-hidden');
  document.body.classList.remove('backdrop-no-scroll');
}
