import { NavigationError, NavigationEnd } from '@angular/router';
import { filter, take } from 'rxjs';
import { Router } from '@/core/singletons';
import { recoverStart } from '@/device';

/** Without its first page, the app would stay behind the splash screen. */
export function recoverFirstPage(): void {
  Router.events.pipe(filter((event) => event instanceof NavigationError || event instanceof NavigationEnd), take(1))
    .subscribe((event) => { if (event instanceof NavigationError) void recoverStart(); });
}
