import { OPEN_URL_PARAMETER } from '@/protocol';
import { type Notice, showNotice } from './notice';
import { DATABASES_LOCK } from './sql/lock-name';

interface Message {
  /** Opened by a page that can't use it. */
  url?: string;
  /** Tells an address that was opened again from one that is only asked about again. */
  id?: string;
  /** The same address, from the app that takes it. */
  taken?: string;
}

const GOES_ON_ELSEWHERE: Notice = {
  title: 'The app is open in another tab',
  text: 'It goes on there. You can close this one.',
  button: 'Use here',
};

/** On which the app's pages talk to each other. */
const CHANNEL = 'opened-urls';

/** How long an app that runs may take to answer, and how often it is asked, in milliseconds. A busy device needs some time. */
const ANSWER_TIMEOUT = 10000;
const ASK_AGAIN = 500;

/** How often to look whether the app is ready for addresses, in milliseconds. */
const RETRY_AFTER = 100;

declare global {
  interface Window {
    /** The app's callback for addresses that it is opened with. */
    handleOpenURL?: (url: string) => void;
  }
}

/** Hands the address that the page was opened with to the app, and those that other pages receive while the app runs. */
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
 * Gives an address that this page was opened with to the page in which the app runs already, if there is one. This page then has
 * nothing left to do: it closes itself where the browser lets it.
 *
 * Resolves when the app can start here.
 */
export async function passOnOpenedUrl(): Promise<void> {
  const url = getOpenedUrl();
  if (!url || !await isTakenElsewhere(url)) return;

  window.close();
  await showNotice(GOES_ON_ELSEWHERE);
  location.replace('/'); // to use the app here after all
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
    channel.postMessage({ url, id } satisfies Message); // an app that is just starting hears it later
    await Promise.race([answer, new Promise((later) => setTimeout(later, ASK_AGAIN))]);
  } while (!isTaken && Date.now() < end && await runsElsewhere());
  channel.close();

  return isTaken;
}

/** Whether another page has the databases. The page that led here may still be closing, and then it lets go of them. */
async function runsElsewhere(): Promise<boolean> {
  return !!(await navigator.locks?.query())?.held?.some(({ name }) => name === DATABASES_LOCK);
}

/** None in a frame: anybody's text can show one, and would open its address for all who read the text. */
function getOpenedUrl(): string | null {
  return window.parent === window ? new URLSearchParams(location.search).get(OPEN_URL_PARAMETER) : null;
}

/** Takes the address out of the page's own, so that a reload doesn't open it again. */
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
