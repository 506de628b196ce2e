import { InjectionToken } from '@angular/core';
import { filter, fromEvent, map, type Observable, share } from 'rxjs';
import { keepAppFiles } from './app-files';
import { watchBackButton } from './back-button';
import { handOverLinks } from './followed-links';
import { localUrls } from './local-urls/local-urls';
import { deliverOpenedUrls } from './opened-urls';
import { deviceProfile } from './profile';

/** The app as the device's system sees it. Its back button is the event "backbutton" of the document. */
export interface AppLife {
  /** Resolves once the device can be used. One promise for the whole run. */
  ready(): Promise<void>;
  /** The app goes to the background. */
  readonly pause: Observable<void>;
  /** The app comes back to the foreground. */
  readonly resume: Observable<void>;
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
    pause: becomes('hidden'),
    resume: becomes('visible'),
    close: () => releaseBackButton(),
  };
}

export const APP_LIFE = new InjectionToken<AppLife>('App life', { providedIn: 'root', factory: webAppLife });
