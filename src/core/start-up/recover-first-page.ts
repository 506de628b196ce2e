import { NavigationError, NavigationEnd } from '@angular/router';
import { filter, take } from 'rxjs';
import { Router } from '@/core/singletons';
import { recoverStart } from '@/device';

/**
 * If the first page can't be opened, loads the app again or tells the user what is wrong. Otherwise the splash screen
 * would stay forever.
 */
export function recoverFirstPage(): void {
  Router.events
    .pipe(
      filter((event) => event instanceof NavigationError || event instanceof NavigationEnd),
      take(1),
    )
    .subscribe((event) => {
      if (event instanceof NavigationError) void recoverStart();
    });
}
