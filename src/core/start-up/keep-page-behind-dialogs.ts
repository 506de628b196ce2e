import { findOpenOverlay } from '@/core/singletons/coming-overlays';

/**
 * Has the browser's way back close an open dialog, as the back button of phones does, and not change the page behind it.
 * The app itself never goes back in the browser's history, so this is always the user.
 */
export function keepPageBehindDialogs(): void {
  let isReturning = false;
  window.addEventListener(
    'popstate',
    (event) => {
      if (!isReturning && !findOpenOverlay()) return;
      // the router must not hear of it
      event.stopImmediatePropagation();
      isReturning = !isReturning;
      if (!isReturning) return;
      // the browser has gone back already, and can't be kept from it
      history.forward();
      document.dispatchEvent(new Event('backbutton'));
    },
    true,
  );
}
