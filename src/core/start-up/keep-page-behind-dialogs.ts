import { inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { canCloseOverlay } from '@/core/singletons/coming-overlays';
import { openScreens } from '@/device/screens/screen';

/** What Angular 21 keeps with each page in the browser's history. */
interface PageState {
  /** The place of the page in the history. */
  ɵrouterPageId?: number;
}

/**
 * Has the browser's way back close what lies over the page, as the back button of phones does, and not change the page.
 * The app itself only moves in the browser's history after somebody has chosen to stay, when nothing is open any more.
 */
export function keepPageBehindDialogs(): void {
  let place = 0;
  let isReturning = false;
  window.addEventListener(
    'popstate',
    (event) => {
      if (!isReturning && !openScreens.size && !canCloseOverlay()) return;
      // the router must not hear of it
      event.stopImmediatePropagation();
      // the browser has left the page already, and can't be kept from it; people can go several steps at once, or forward
      const distance = place - ((event.state as PageState | null)?.ɵrouterPageId ?? place - 1);
      isReturning = !isReturning && !!distance;
      if (distance) return isReturning ? history.go(distance) : undefined;
      // only now, as the question whether to leave a page changes the history itself when it closes
      const screen = [...openScreens].at(-1);
      if (screen) screen.close();
      else if (canCloseOverlay()) document.dispatchEvent(new Event('backbutton'));
    },
    true,
  );
  // only asked for here, as the router listens to the history itself, and must do so behind this
  inject(Router).events.subscribe((event) => {
    if (event instanceof NavigationEnd) place = (history.state as PageState | null)?.ɵrouterPageId ?? place;
  });
}
