import { endWithPage } from '../end-with-page';
import type { Call } from '../workers/calls';
import { DATABASES_LOCK } from './lock-name';

declare global {
  interface Window {
    databaseWorker?: Worker;
    /** What lets go of the databases again, if no other page had them. */
    databaseLock?: Promise<(() => void) | undefined>;
  }
}

if (window === window.top) start(); // the app doesn't run in frames

/** Loaded with the polyfills: SQLite and the app's own database get ready while the browser still loads the app. */
function start(): void {
  const worker = new Worker(new URL('../workers/db.worker', import.meta.url), { type: 'module' });
  window.databaseWorker = worker;
  endWithPage(worker);
  // a page that comes back has no workers any more
  addEventListener('pageshow', ({ persisted }) => { if (persisted) location.reload(); });

  // A page that was opened with an address may only have to pass it on to the page that has the databases.
  if (location.search || !navigator.locks) return;
  window.databaseLock = new Promise((resolve) => void navigator.locks.request(DATABASES_LOCK, { ifAvailable: true }, (lock) => {
    if (!lock) return resolve(undefined);
    worker.postMessage([{ id: -1, name: 'open', args: ['app'] }] satisfies Call[]); // the app itself asks again, and has the answer then
    return new Promise<void>((release) => resolve(release));
  }));
}
