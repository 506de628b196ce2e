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

/** The app as the device's system sees it. Its back button is the event "backbutton" of the document. */
export interface AppLife {
  /** Resolves once the device can be used. One promise for the whole run. */
  ready(): Promise<void>;
  /** The app goes to the background, or on in another tab. */
  readonly pause: Observable<void>;
  /** The app comes back to the foreground. */
  readonly resume: Observable<void>;
  /** A part of the app could not be loaded, as the server has only those of a newer version. */
  readonly outdated: Observable<void>;
  /** Ends the app. A page can't do that by itself: here, the next press of the back button leaves it. */
  close(): void;
}

// Once for the page, however many ask.
let starting: Promise<void> | undefined;
let releaseBackButton = (): void => undefined;

async function start(): Promise<void> {
  if (document.readyState === 'loading') await new Promise((resolve) => document.addEventListener('DOMContentLoaded', resolve));
  // nothing on the first screen needs a stored file, and the first visit takes its time
  localUrls.ready().then(keepAppFiles).catch((error: unknown) => console.error('Stored files cannot be shown', error));
  deliverOpenedUrls();
  handOverLinks();
  if (deviceProfile() !== 'browser') releaseBackButton = watchBackButton();
}

export function webAppLife(): AppLife {
  const visibility = fromEvent(document, 'visibilitychange').pipe(map(() => document.visibilityState), share());
  const becomes = (state: DocumentVisibilityState): Observable<void> =>
    visibility.pipe(filter((current) => current === state), map(() => undefined));

  return {
    ready: () => starting ??= start(),
    pause: merge(becomes('hidden'), fromEvent(document, HANDING_OVER).pipe(map(() => undefined))),
    resume: becomes('visible'),
    outdated: defer(() => fromEvent(new BroadcastChannel(OUTDATED_CHANNEL), 'message')).pipe(map(() => undefined)),
    close: () => releaseBackButton(),
  };
}

export const APP_LIFE = new InjectionToken<AppLife>('App life', { providedIn: 'root', factory: webAppLife });
