import { NavigationError, NavigationEnd } from '@angular/router';
import { filter, take } from 'rxjs';
import { Router } from '@/core/singletons';
import { recoverStart } from '@/device';

/** Code of the router's error for an address that no page has. */
const NO_SUCH_PAGE = 4002;

/**
 * If the first page can't be opened, loads the app again or tells the user what is wrong. Otherwise the splash screen
 * would stay forever. An address that no page has leads to the start of the app.
 */
export function recoverFirstPage(): void {
  Router.events
    .pipe(
      filter((event) => event instanceof NavigationError || event instanceof NavigationEnd),
      take(1),
    )
    .subscribe((event) => {
      if (!(event instanceof NavigationError)) return;
      if (event.error?.code === NO_SUCH_PAGE) location.replace('/');
      else void recoverStart();
    });
}
