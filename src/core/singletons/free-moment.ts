import { debounceTime, firstValueFrom, fromEvent, merge } from 'rxjs';
import { CoreNavigator } from '@/core/services/navigator';
import { isElementVisible } from './dom/waits';

const DIALOGS = 'ion-modal:not(.overlay-hidden), ion-toast:not(.overlay-hidden)';
const CONTENTS = 'iframe.core-iframe';
/** What the user can do to become free: open another page, close a dialog or a notice, or pause a video. */
const CHANGES = ['ionViewDidEnter', 'ionModalDidDismiss', 'ionToastDidDismiss', 'pause'];
/** The page that was left is only hidden a moment after the next one has come. In milliseconds. */
const SETTLING_TIME = 300;

/**
 * Waits until the user is not in the middle of something: a form, an attempt, a dialog, a notice, or a content such as
 * a video. Ends at once when it is canceled.
 */
export async function waitForFreeMoment(canceled = new AbortController().signal): Promise<void> {
  // in the capture phase, as some of these events don't bubble
  const changes = merge(...CHANGES.map((name) => fromEvent(document, name, { capture: true })));
  while (!canceled.aborted && isBusy())
    await firstValueFrom(merge(changes.pipe(debounceTime(SETTLING_TIME)), fromEvent(canceled, 'abort')));
}

function isBusy(): boolean {
  const isPlaying = Array.from(document.querySelectorAll<HTMLMediaElement>('video, audio')).some(
    ({ paused }) => !paused,
  );
  return (
    isPlaying ||
    // a player in a text has the focus after a tap
    document.activeElement?.localName === 'iframe' ||
    Array.from(document.querySelectorAll(CONTENTS)).some(isElementVisible) ||
    !!document.querySelector(DIALOGS) ||
    CoreNavigator.currentRouteCanBlockLeave()
  );
}
