import { InjectionToken } from '@angular/core';
import { defer, filter, fromEvent, map, merge, type Observable, share } from 'rxjs';
import { keepAppFiles } from './app-files';
import { watchBackButton } from './back-button';
import { handOverLinks } from './followed-links';
import { localUrls } from './local-urls/local-urls';
import { deliverOpenedUrls } from './opened-urls';
import { OUTDATED_CHANNEL } from './outdated-channel';
import { deviceProfile } from './profile';
import { HANDING_OVER } from './sql/lock-name';

/**
 * Start and end of the app, and whether it is in the foreground. The device's back button triggers the event
 * "backbutton" of the document.
 */
export interface AppLife {
  /** Resolves when the device can be used. Always answers the same promise. */
  ready(): Promise<void>;
  /** Emits when the app goes to the background. */
  readonly pause: Observable<void>;
  /** Emits when the app comes back to the foreground. */
  readonly resume: Observable<void>;
  /** Emits when a part of the app could not be loaded because the server has a newer version of the app. */
  readonly outdated: Observable<void>;
  /**
   * Closes the app. A web page can't close itself, so in a browser the next press of the back button leaves the page.
   */
  close(): void;
}

// The device is only started once, even if several callers ask.
let starting: Promise<void> | undefined;
let releaseBackButton = (): void => undefined;

async function start(): Promise<void> {
  if (document.readyState === 'loading')
    await new Promise((resolve) => document.addEventListener('DOMContentLoaded', resolve));
  // starts late on purpose: the first page needs no stored files, and it would become slower at the first visit
  localUrls
    .ready()
    .then(keepAppFiles)
    .catch((error: unknown) => console.error('Stored files cannot be shown', error));
  deliverOpenedUrls();
  handOverLinks();
  if (deviceProfile() !== 'browser') releaseBackButton = watchBackButton();
}

function webAppLife(): AppLife {
  const visibility = fromEvent(document, 'visibilitychange').pipe(
    map(() => document.visibilityState),
    share(),
  );
  const becomes = (state: DocumentVisibilityState): Observable<void> =>
    visibility.pipe(
      filter((current) => current === state),
      map(() => undefined),
    );

  return {
    ready: () => (starting ??= start()),
    pause: merge(becomes('hidden'), fromEvent(document, HANDING_OVER).pipe(map(() => undefined))),
    resume: becomes('visible'),
    outdated: defer(() => fromEvent(new BroadcastChannel(OUTDATED_CHANNEL), 'message')).pipe(map(() => undefined)),
    close: () => releaseBackButton(),
  };
}

export const APP_LIFE = new InjectionToken<AppLife>('App life', { providedIn: 'root', factory: webAppLife });
