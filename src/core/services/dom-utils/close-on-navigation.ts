import { NavigationStart } from '@angular/router';
import { filter, type Subscription, take } from 'rxjs';
import { Router } from '@/core/singletons';

/** Closes a dialog when the page below it goes: browsers can go back without asking the dialog. To be ended with the dialog. */
export const closeOnNavigation = (dialog: { dismiss(): Promise<boolean> }): Subscription => (
  Router.events.pipe(filter((event) => event instanceof NavigationStart), take(1)).subscribe(() => void dialog.dismiss())
);
