import { NavigationStart } from '@angular/router';
import { filter, type Subscription, take } from 'rxjs';
import { Router } from '@/core/singletons';

/**
 * Closes a dialog when another page opens, as the back button of browsers doesn't close it. Must be stopped when the
 * dialog closes.
 */
export const closeOnNavigation = (dialog: { dismiss(): Promise<boolean> }): Subscription =>
  Router.events
    .pipe(
      filter((event) => event instanceof NavigationStart),
      take(1),
    )
    .subscribe(() => void dialog.dismiss());
