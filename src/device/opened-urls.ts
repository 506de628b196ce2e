import { OPEN_URL_PARAMETER } from '@/protocol';
import { type Notice, showNotice } from './notice';

interface Message {
  /** Opened by a page that can't use it. */
  url?: string;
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

/** An app that runs answers at once; in milliseconds. */
const ANSWER_TIMEOUT = 500;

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
  channel.onmessage = ({ data }: MessageEvent<Message>) => {
    if (!data.url) return;
    channel.postMessage({ taken: data.url } satisfies Message);
    deliver(data.url);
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
  const isTaken = await new Promise<boolean>((resolve) => {
    channel.onmessage = ({ data }: MessageEvent<Message>) => { if (data.taken === url) resolve(true); };
    setTimeout(() => resolve(false), ANSWER_TIMEOUT);
    channel.postMessage({ url } satisfies Message);
  });
  channel.close();

  return isTaken;
}

function getOpenedUrl(): string | null {
  return new URLSearchParams(location.search).get(OPEN_URL_PARAMETER);
}

/** Takes the address out of the page's own, so that a reload doesn't open it again. */
function takeOpenedUrl(): string | null {
  const url = getOpenedUrl(), own = new URL(location.href);
  own.searchParams.delete(OPEN_URL_PARAMETER);
  if (url) history.replaceState(history.state, '', own);

  return url;
}

function deliver(url: string): void {
  if (window.handleOpenURL) window.handleOpenURL(url);
  else setTimeout(() => deliver(url), RETRY_AFTER);
}
