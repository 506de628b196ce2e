import { exhaustMap } from 'rxjs';
import { CoreNavigator } from '@/core/services/navigator';
import { AppLife, Translate } from '@/core/singletons';
import { showBanner } from '@/device';

/** Taps on pages that the server has no longer do nothing: says why, and lets the user load the new version. */
export function offerNewVersion(): void {
  AppLife.outdated.pipe(exhaustMap(() => new Promise<void>((done) => offer('core.newversionhelp', done)))).subscribe();
}

/** Shown by the device, as the files of toasts and alerts may be missing, too. */
function offer(advice: string, done: () => void): void {
  showBanner({
    title: Translate.instant('core.newversion'),
    body: Translate.instant(advice),
    onClick: () => {
      // the page may hold changes that are not saved
      if (CoreNavigator.currentRouteCanBlockLeave()) offer('core.cannotlogoutpageblocks', done);
      else location.reload();
    },
    onDismiss: done,
  });
}
