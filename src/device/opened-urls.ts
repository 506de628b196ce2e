import { OPEN_URL_PARAMETER } from '@/protocol';
import { type Notice, showNotice } from './notice';
import { DATABASES_LOCK } from './sql/lock-name';

interface Message {
  /** The address that a page was opened with but can't handle itself. */
  url?: string;
  /** Distinguishes an address that is opened a second time from one that is only sent again. */
  id?: string;
  /** Answer of the app that it has received this address. */
  taken?: string;
}

const GOES_ON_ELSEWHERE: Notice = {
  title: 'The app is open in another tab',
  text: 'It goes on there. You can close this one.',
  button: 'Use here',
};

/** Channel through which the open pages of the app exchange messages. */
const CHANNEL = 'opened-urls';

/**
 * How long to wait for the answer of an app that is already running, and how often to ask again, in milliseconds. It
 * may take long on a busy device.
 */
const ANSWER_TIMEOUT = 10000;
const ASK_AGAIN = 500;

/** How often to check whether the app is ready for addresses, in milliseconds. */
const RETRY_AFTER = 100;

declare global {
  interface Window {
    /** Function of the app that handles the addresses with which it is opened. */
    handleOpenURL?: (url: string) => void;
  }
}

/**
 * Passes the address with which the page was opened on to the app. While the app runs, it also gets the addresses with
 * which other pages are opened.
 */
export function deliverOpenedUrls(): void {
  const url = takeOpenedUrl();
  if (url) deliver(url);

  const channel = new BroadcastChannel(CHANNEL);
  let last: string | undefined;
  channel.onmessage = ({ data: { url: received, id } }: MessageEvent<Message>) => {
    if (!received) return;
    channel.postMessage({ taken: received } satisfies Message);
    if (id !== last) deliver(received);
    last = id;
  };
}

/**
 * If this page was opened with an address and the app runs in another page, passes the address on to that page. This
 * page is then no longer needed. It closes itself if the browser allows that.
 *
 * Resolves if the app can start in this page.
 */
export async function passOnOpenedUrl(): Promise<void> {
  const url = getOpenedUrl();
  if (!url || !(await isTakenElsewhere(url))) return;

  window.close();
  await showNotice(GOES_ON_ELSEWHERE);
  // the user wants to use the app in this page
  location.replace('/');
  await new Promise(() => undefined);
}

async function isTakenElsewhere(url: string): Promise<boolean> {
  const channel = new BroadcastChannel(CHANNEL);
  let isTaken = false;
  const answer = new Promise<void>((resolve) => {
    channel.onmessage = ({ data }: MessageEvent<Message>) => {
      if (data.taken !== url) return;
      isTaken = true;
      resolve();
    };
  });
  const id = crypto.randomUUID();
  const end = Date.now() + ANSWER_TIMEOUT;
  do {
    // sent again and again, as an app that is just starting doesn't listen yet
    channel.postMessage({ url, id } satisfies Message);
    await Promise.race([answer, new Promise((later) => setTimeout(later, ASK_AGAIN))]);
  } while (!isTaken && Date.now() < end && (await runsElsewhere()));
  channel.close();

  return isTaken;
}

/**
 * Whether the app runs in another page, which then holds the lock of the databases. A page that is just closing will
 * release it soon.
 */
async function runsElsewhere(): Promise<boolean> {
  return !!(await navigator.locks?.query())?.held?.some(({ name }) => name === DATABASES_LOCK);
}

/**
 * The address with which the page was opened. Ignored in frames: any text can contain a frame with the app, and would
 * open its address for everyone who reads the text.
 */
function getOpenedUrl(): string | null {
  return window.parent === window ? new URLSearchParams(location.search).get(OPEN_URL_PARAMETER) : null;
}

/**
 * The same, and removes it from the address of the page. Otherwise, it would be opened again when the page is reloaded.
 */
function takeOpenedUrl(): string | null {
  const url = getOpenedUrl();
  const own = new URL(location.href);
  own.searchParams.delete(OPEN_URL_PARAMETER);
  if (url) history.replaceState(history.state, '', own);

  return url;
}

function deliver(url: string): void {
  if (window.handleOpenURL) window.handleOpenURL(url);
  else setTimeout(() => deliver(url), RETRY_AFTER);
}
