import { endWithPage } from '../end-with-page';
import type { Call } from '../workers/calls';
import { DATABASES_LOCK } from './lock-name';

declare global {
  interface Window {
    databaseWorker?: Worker;
    /**
     * Resolves to a function that releases the lock of the databases, or to `undefined` if another page has the lock.
     */
    databaseLock?: Promise<(() => void) | undefined>;
  }
}

if (window === window.top) start(); // the app doesn't run in frames

/**
 * Loads SQLite and opens the app's own database while the browser is still loading the app. This script is loaded
 * early, together with the polyfills.
 */
function start(): void {
  const worker = new Worker(new URL('../workers/db.worker', import.meta.url), { type: 'module' });
  window.databaseWorker = worker;
  endWithPage(worker);
  // if the browser shows the page again from its memory, the workers are gone, so the page has to start anew
  addEventListener('pageshow', ({ persisted }) => {
    if (persisted) location.reload();
  });

  // If the page was opened with an address, it may only have to pass that on to the page in which the app runs. So it
  // doesn't try to get the databases yet.
  if (location.search || !navigator.locks) return;
  window.databaseLock = new Promise(
    (resolve) =>
      void navigator.locks.request(DATABASES_LOCK, { ifAvailable: true }, (lock) => {
        if (!lock) return resolve(undefined);
        // the app opens the same database later, and gets it without waiting then
        worker.postMessage([{ id: -1, name: 'open', args: ['app'] }] satisfies Call[]);
        return new Promise<void>((release) => resolve(release));
      }),
  );
}
