import { canCloseOverlay } from '@/core/singletons/coming-overlays';
import { openScreens } from '@/device/screens/screen';

/**
 * Has the browser's way back close what lies over the page, as the back button of phones does, and not change the page.
 * The app itself never goes back in the browser's history, so this is always the user.
 */
export function keepPageBehindDialogs(): void {
  let close: (() => void) | undefined;
  window.addEventListener(
    'popstate',
    (event) => {
      const screen = [...openScreens].at(-1);
      const returned = close;
      if (!returned && !screen && !canCloseOverlay()) return;
      // the router must not hear of it
      event.stopImmediatePropagation();
      if (returned) {
        close = undefined;
        // only now, as the answer to a question can change the address, which was that of another page before
        returned();
        return;
      }
      close = () => (screen ? screen.close() : void document.dispatchEvent(new Event('backbutton')));
      // the browser has gone back already, and can't be kept from it
      history.forward();
    },
    true,
  );
}
