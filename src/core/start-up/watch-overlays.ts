const OVERLAYS = 'ion-action-sheet, ion-alert, ion-loading, ion-modal, ion-popover';
const EVENTS = ['ionActionSheetDidDismiss', 'ionAlertDidDismiss', 'ionLoadingDidDismiss', 'ionModalDidDismiss', 'ionPopoverDidDismiss'];

/** Gives the page back to screen readers and fingers with the last overlay. The kit forgets it when two of them leave at the same time. */
export function watchOverlays(): void {
  EVENTS.forEach((name) => document.addEventListener(name, () => setTimeout(releasePage)));
}

function releasePage(): void {
  if ([...document.querySelectorAll(OVERLAYS)].some((overlay) => !overlay.classList.contains('overlay-hidden'))) return;
  document.querySelector('ion-app > ion-router-outlet')?.removeAttribute('aria-hidden');
  document.body.classList.remove('backdrop-no-scroll');
}
