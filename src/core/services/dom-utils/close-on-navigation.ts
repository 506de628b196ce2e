import { NavigationStart } from '@angular/router';
import { filter, type Subscription, take } from 'rxjs';
import type { CoreNavigationOptions } from '@/core/services/navigator/types';
import { CoreUtils } from '@/core/services/utils';
import { Router } from '@/core/singletons';

/**
 * Closes a dialog when another page opens, as the back button of browsers doesn't close it. This also holds while the
 * dialog is being created. Must be stopped when the dialog closes.
 */
export const closeOnNavigation = (creating: Promise<{ dismiss(): Promise<boolean> }>): Subscription =>
  Router.events
    .pipe(
      filter((event) => event instanceof NavigationStart && !keepsDialogs()),
      take(1),
    )
    .subscribe(async () => {
      const dialog = await creating;
      // before the dialog has begun to open, it can't be closed
      await CoreUtils.nextTick();
      await dialog.dismiss();
    });

const keepsDialogs = (): boolean =>
  !!(Router.currentNavigation()?.extras.info as CoreNavigationOptions | undefined)?.keepsDialogs;
