import { canCloseOverlay } from '@/core/singletons/coming-overlays';
import { openScreens } from '@/device/screens/screen';

/**
 * Has the browser's way back close what lies over the page, as the back button of phones does, and not change the page.
 * The app itself never goes back in the browser's history, so this is always the user.
 */
export function keepPageBehindDialogs(): void {
  let isReturning = false;
  window.addEventListener(
    'popstate',
    (event) => {
      const screen = [...openScreens].at(-1);
      if (!isReturning && !screen && !canCloseOverlay()) return;
      // the router must not hear of it
      event.stopImmediatePropagation();
      isReturning = !isReturning;
      if (!isReturning) return;
      // the browser has gone back already, and can't be kept from it
      history.forward();
      if (screen) screen.close();
      else document.dispatchEvent(new Event('backbutton'));
    },
    true,
  );
}
