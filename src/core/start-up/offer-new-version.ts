import { exhaustMap } from 'rxjs';
import { CoreNavigator } from '@/core/services/navigator';
import { AppLife, Translate } from '@/core/singletons';
import { showBanner } from '@/device';

/**
 * After an update on the server, pages of the old version may be missing there, and taps that open them do nothing. So
 * this tells the user and offers to load the new version.
 */
export function offerNewVersion(): void {
  AppLife.outdated.pipe(exhaustMap(() => new Promise<void>((done) => offer('core.newversionhelp', done)))).subscribe();
}

/** Uses a notice of the device, as the files for the app's own toasts and alerts may be missing as well. */
function offer(advice: string, done: () => void): void {
  showBanner({
    title: Translate.instant('core.newversion'),
    body: Translate.instant(advice),
    onClick: () => {
      // reloading at once would lose unsaved changes on the page
      if (CoreNavigator.currentRouteCanBlockLeave()) offer('core.cannotlogoutpageblocks', done);
      else location.reload();
    },
    onDismiss: done,
  });
}
