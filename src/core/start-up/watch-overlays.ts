import { nameDialog } from '@/core/singletons/dom/names';

const OVERLAYS = 'ion-action-sheet, ion-alert, ion-loading, ion-modal, ion-popover';
const EVENTS = ['ionActionSheetDidDismiss', 'ionAlertDidDismiss', 'ionLoadingDidDismiss', 'ionModalDidDismiss', 'ionPopoverDidDismiss'];

/**
 * Mends what the kit leaves open with dialogs: they get a name for screen readers, and the last of them gives the page back to screen
 * readers and fingers. The kit forgets that when two of them leave at the same time.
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
    overlay.querySelector('ion-select-popover > ion-list')?.setAttribute('role', 'presentation'); // what it holds is the list
  };
  for (const kind of ['Modal', 'Popover']) {
    document.addEventListener(`ion${kind}WillPresent`, (event) => {
      opener = document.activeElement === document.body ? null : document.activeElement;
      name(event);
    });
    document.addEventListener(`ion${kind}DidPresent`, name); // some headings come with their data
  }
}

function releasePage(): void {
  if ([...document.querySelectorAll(OVERLAYS)].some((overlay) => !overlay.classList.contains('overlay-hidden'))) return;
  document.querySelector('ion-app > ion-router-outlet')?.removeAttribute('aria-hidden');
  document.body.classList.remove('backdrop-no-scroll');
}
