import { canCloseOverlay } from '@/core/singletons/coming-overlays';
import { openScreens } from '@/device/screens/screen';

/**
 * Has the browser's way back close what lies over the page, as the back button of phones does, and not change the page.
 * The app itself only moves in the browser's history after somebody has chosen to stay, when nothing is open any more.
 */
export function keepPageBehindDialogs(): void {
  let isReturning = false;
  window.addEventListener(
    'popstate',
    (event) => {
      if (!isReturning && !openScreens.size && !canCloseOverlay()) return;
      // the router must not hear of it
      event.stopImmediatePropagation();
      isReturning = !isReturning;
      // the browser has gone back already, and can't be kept from it
      if (isReturning) return history.forward();
      // only now, as the question whether to leave a page changes the history itself when it closes
      const screen = [...openScreens].at(-1);
      if (screen) screen.close();
      else if (canCloseOverlay()) document.dispatchEvent(new Event('backbutton'));
    },
    true,
  );
}
