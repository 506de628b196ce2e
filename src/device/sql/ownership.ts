import { type Notice, showNotice } from '../notice';
import { type WorkerSqlEngine, workerSqlEngine } from './worker-engine';

type Message = 'who has them' | 'I have them' | 'hand them over';
type Release = () => void;

const NAME = 'databases';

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

let engine: WorkerSqlEngine | undefined;

/** The databases of this device. There is one engine in a page, until it is disposed. */
export function deviceSqlEngine(): WorkerSqlEngine {
  engine ??= workerSqlEngine(() => { engine = undefined; });
  return engine;
}

/**
 * Makes this page the one that has the databases, as only one can. While another tab has them, a notice says so and offers to move
 * the app here; the other tab then finishes what it is writing, and shows the same notice.
 *
 * Resolves when the app can start.
 */
export async function takeDatabases(): Promise<void> {
  if (!navigator.locks) return refuse();

  const channel = new BroadcastChannel(NAME);
  let release = await takeLock(channel, 'who has them', 2000, ELSEWHERE);
  while (typeof release !== 'function') {
    await showNotice(release);
    release = await takeLock(channel, 'hand them over', 10000, NO_ANSWER);
  }

  const { ready, release: close } = deviceSqlEngine(), unlock = release;
  const announce = (): void => channel.postMessage('I have them' satisfies Message);
  channel.onmessage = async ({ data }: MessageEvent<Message>) => {
    if (data === 'who has them') announce();
    if (data !== 'hand them over') return;
    await close().catch((error: unknown) => console.error(error)); // the worker ends with the page in any case
    unlock();
    location.reload();
  };
  announce();
  ready().catch((error: unknown) => {
    console.error(error);
    return refuse();
  });
}

/**
 * Waits for the lock that goes with the databases. The page that had it may just be closing, so it counts as taken only when somebody
 * says so, or when it is not free in time.
 *
 * @param patience In milliseconds.
 * @param tooLate What to tell when nobody answers.
 * @returns What gives the lock back, or what to tell when it is taken.
 */
function takeLock(channel: BroadcastChannel, request: Message, patience: number, tooLate: Notice): Promise<Release | Notice> {
  const giveUp = new AbortController(), timer = setTimeout(() => giveUp.abort(tooLate), patience);
  channel.onmessage = ({ data }: MessageEvent<Message>) => {
    if (data === 'I have them') giveUp.abort(ELSEWHERE);
  };
  channel.postMessage(request);
  return new Promise((resolve) => {
    // A request given up at once can stay in the browser's queue, without an answer.
    giveUp.signal.onabort = () => resolve(giveUp.signal.reason as Notice);
    navigator.locks.request(NAME, { signal: giveUp.signal }, () => {
      clearTimeout(timer);
      return giveUp.signal.aborted ? undefined : new Promise<void>((release) => resolve(release)); // the lock is held until then
    }).catch(() => undefined);
  });
}

/** Says that the app cannot run. Never resolves, so that nothing starts. */
async function refuse(): Promise<void> {
  await showNotice(NO_STORAGE);
  location.reload();
  await new Promise(() => undefined);
}
