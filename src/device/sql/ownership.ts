import { webSecureStorage } from '../kestro-app/secure-storage';
import { type Notice, showNotice } from '../notice';
import { DATABASES_LOCK, HANDING_OVER } from './lock-name';
import { type WorkerSqlEngine, workerSqlEngine } from './worker-engine';

type Message = 'who has them' | 'I have them' | 'hand them over';
type Release = () => void;

/** After so many milliseconds something is wrong with the page that has the databases. */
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

/** The databases of this device. There is one engine in a page, until it is disposed. */
export function deviceSqlEngine(): WorkerSqlEngine {
  engine ??= workerSqlEngine(() => { engine = undefined; });
  return engine;
}

/**
 * Makes this page the one that has the databases, as only one can. While another tab has them, a notice says so and offers to move
 * the app here; the other tab then finishes what it is writing, and shows the same notice. The notice goes when the other tab does.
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
    document.dispatchEvent(new Event(HANDING_OVER)); // what is only typed gets stored
    await close().catch((error: unknown) => console.error(error)); // the worker ends with the page in any case
    unlock();
    location.reload();
  };
  announce();
  // some browsers allow one kind of storage in private windows, but not the other
  Promise.all([ready(), webSecureStorage().get([], '')]).catch((error: unknown) => {
    console.error(error);
    return refuse();
  });
}

/** Asks for the lock that goes with the databases, once: it comes when the page that has it lets go, or is gone. */
function waitForLock(): { taken: Promise<void>; release: Promise<Release>; isPatient: boolean } {
  let give!: (release: Release) => void;
  const release = new Promise<Release>((resolve) => { give = resolve; });
  const lock = { taken: release.then(() => undefined), release, isPatient: false };
  const ask = (): void => void navigator.locks.request(DATABASES_LOCK, () => {
    // Somebody reloads the app in its own tab. One that is forgotten in the background must not take it away.
    if (lock.isPatient && document.hidden) return void document.addEventListener('visibilitychange', ask, { once: true });
    return new Promise<void>((done) => give(done)); // the lock is held until then
  });
  const early = window.databaseLock ?? Promise.resolve(undefined);
  void early.then((release) => (release ? give(release) : ask()));
  return lock;
}

/**
 * Finds out why the lock isn't free. The page that had it may just be closing, which takes long on a busy device: only a tab's own
 * word makes it the owner.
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
    navigator.locks.query().catch(() => resolve(refuse())); // there is no other tab then: the browser lets nothing be stored here
  });
}

/** Says that the app cannot run. Never resolves, so that nothing starts. */
async function refuse(): Promise<never> {
  await showNotice(isSecureContext ? NO_STORAGE : NOT_SECURE);
  location.reload();
  return new Promise(() => undefined);
}
