import { webSecureStorage } from '../kestro-app/secure-storage';
import { type Notice, showNotice } from '../notice';
import { DATABASES_LOCK, HANDING_OVER } from './lock-name';
import { unfinishedWork } from './unfinished';
import { type WorkerSqlEngine, workerSqlEngine } from './worker-engine';

type Message = 'who has them' | 'I have them' | 'hand them over';
type Release = () => void;

/**
 * How long to wait for the page that has the databases, in milliseconds. If it doesn't answer, something is wrong with
 * it.
 */
const PATIENCE = 10000;

const ELSEWHERE: Notice = {
  title: 'The app is open in another tab',
  text: 'Nothing is lost. You can go on there, or use the app here instead.',
  button: 'Use here',
};
const NO_ANSWER: Notice = {
  title: 'The other tab does not answer',
  text: 'Please close the other tab or window in which the app is open, then try again.',
  button: 'Try again',
};
const NO_STORAGE: Notice = {
  title: 'The app cannot store anything here',
  text: 'Your device may be full, or this browser may keep apps from storing data, as some do in private windows.',
  button: 'Try again',
};
const NOT_SECURE: Notice = {
  title: 'The address has to begin with “https://”',
  text: 'Browsers let apps store data only there. Whoever runs this server finds more in the app’s “docs/deploy.md”.',
  button: 'Try again',
};

let engine: WorkerSqlEngine | undefined;

/** The databases of this device. All callers in a page get the same engine, until it is disposed. */
export function deviceSqlEngine(): WorkerSqlEngine {
  engine ??= workerSqlEngine(() => {
    engine = undefined;
  });
  return engine;
}

/**
 * Gets the databases for this page, as only one page can use them. If another tab has them, a message tells the user so
 * and offers to continue here. The other tab then finishes writing, releases the databases and shows the same message.
 * The message closes by itself when the other tab is closed.
 *
 * Resolves when the app can start.
 */
export async function takeDatabases(): Promise<void> {
  if (!navigator.locks) return refuse();

  const channel = new BroadcastChannel(DATABASES_LOCK);
  const lock = waitForLock();
  let request: Message = 'who has them';
  for (;;) {
    const problem = await Promise.race([lock.taken, findOwner(channel, request)]);
    if (!problem) break;
    lock.isPatient = true;
    await showNotice(problem, lock.taken);
    request = 'hand them over';
    lock.isPatient = false;
  }

  const unlock = await lock.release;
  const { ready, release: close } = deviceSqlEngine();
  const announce = (): void => channel.postMessage('I have them' satisfies Message);
  channel.onmessage = async ({ data }: MessageEvent<Message>) => {
    if (data === 'who has them') announce();
    if (data !== 'hand them over') return;
    // lets the app store texts that the user is still writing
    document.dispatchEvent(new Event(HANDING_OVER));
    // the other tab would take what is just being sent for left over, and send it again
    await unfinishedWork.end();
    // if this fails, reloading the page ends the worker anyway
    await close().catch((error: unknown) => console.error(error));
    unlock();
    location.reload();
  };
  announce();
  // in private windows, some browsers allow databases in files but not IndexedDB, or the reverse
  Promise.all([ready(), webSecureStorage().get([], '')]).catch((error: unknown) => {
    console.error(error);
    return refuse();
  });
}

/**
 * Requests the lock of the databases. The browser gives it to this page when the other page releases it or is closed.
 */
function waitForLock(): { taken: Promise<void>; release: Promise<Release>; isPatient: boolean } {
  let give!: (release: Release) => void;
  const release = new Promise<Release>((resolve) => {
    give = resolve;
  });
  const lock = { taken: release.then(() => undefined), release, isPatient: false };
  const ask = (): void =>
    void navigator.locks.request(DATABASES_LOCK, () => {
      // The other tab has released the lock, perhaps only because the user reloads it. If this tab is in the
      // background, it must not take the databases away, so it waits until the user comes back to it.
      if (lock.isPatient && document.hidden)
        return void document.addEventListener('visibilitychange', ask, { once: true });
      // the browser takes the lock back when this promise resolves
      return new Promise<void>((done) => give(done));
    });
  const early = window.databaseLock ?? Promise.resolve(undefined);
  void early.then((release) => (release ? give(release) : ask()));
  return lock;
}

/**
 * Finds out why another page has the lock. It may just be closing, which can take long on a busy device. So the app
 * only counts as open elsewhere if the other page answers.
 */
function findOwner(channel: BroadcastChannel, request: Message): Promise<Notice> {
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(NO_ANSWER), PATIENCE);
    channel.onmessage = ({ data }: MessageEvent<Message>) => {
      if (data !== 'I have them') return;
      clearTimeout(timer);
      resolve(ELSEWHERE);
    };
    channel.postMessage(request);
    // this fails if the browser doesn't let the page store anything; then no other tab has the databases
    navigator.locks.query().catch(() => resolve(refuse()));
  });
}

/** Tells the user that the app can't run. Never resolves, so that the app doesn't start. */
async function refuse(): Promise<never> {
  await showNotice(isSecureContext ? NO_STORAGE : NOT_SECURE);
  location.reload();
  return new Promise(() => undefined);
}
