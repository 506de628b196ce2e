import type { AppMessage, Commit, ContentRuntime, FrameMessage, WantedFile } from '../messages';

/** Script for stored pages that passes their links and windows on to the app. */
declare const FRAME_LINKS: string;

const BLANK = 'about:blank';
/** How long the browser may need to install the service worker after it was loaded, in milliseconds. */
const MOST_FOR_INSTALLATION = 4000;
/**
 * Where results are kept until the app has saved them, as the tab may be closed before. Only used if the package has an
 * origin of its own, as other packages could change the results otherwise.
 */
const JOURNAL = `commits:${location.pathname}`;
let hasJournal = false;
/** Set by a script that runs before this one. */
const { contentRuntime: runtime } = window as Window & { contentRuntime?: ContentRuntime };
const frame = document.querySelector('iframe')!;
const page = frame.contentWindow!;
const worker = navigator.serviceWorker;
const registered = worker.register('/sw.js');
registered.then(getPastEndless).catch((error: unknown) => console.error(error));
// doesn't wait for an update if the service worker answers already
let ready: Promise<unknown> = worker.controller ? Promise.resolve() : registered.then(() => worker.ready);
let url = BLANK;
let app: MessagePort | undefined;

addEventListener('message', ({ source, ports, data: hasOwnOrigin }: MessageEvent<boolean>) => {
  if (source !== parent || !ports[0] || app) return;
  hasJournal = hasOwnOrigin;
  connect(ports[0]);
});
worker.addEventListener('message', ({ data, ports }: MessageEvent<WantedFile>) =>
  tell({ kind: 'file', ...data }, ports[0]),
);
worker.startMessages();
frame.addEventListener('load', () => {
  if (url === BLANK) return;
  watchLinks(page);
  tell({ kind: 'loaded' });
});
addEventListener('pagehide', () => runtime?.leave());
// phones may end apps in the background without any notice
document.addEventListener('visibilitychange', () => document.hidden && runtime?.keep());
// Pages post messages to this window. When the frame is being removed, the browser drops such messages, but not those
// that are sent through a port.
window.postMessage = (data: unknown) => tell({ kind: 'post', data });
// what stored pages find in the window around them
Object.assign(window, {
  /** Called by the script at the start of each page. */
  kestroWatch: watchLinks,
  /** Keeps what the user has done until the app has it, also when the app is closed right now. */
  kestroSave: save,
});

/**
 * The engine of iPhones sometimes never ends an installation, and lets all later ones for the same scope wait for it until
 * the browser is closed. So this begins one with another scope, which also holds the frame pages and the stored pages.
 */
async function getPastEndless(registration: ServiceWorkerRegistration): Promise<void> {
  await new Promise((done) => setTimeout(done, MOST_FOR_INSTALLATION));
  if (registration.installing) await worker.register('/sw.js', { scope: '/_' });
}

function tell(message: FrameMessage, port?: MessagePort): void {
  app?.postMessage(message, port ? [port] : []);
}

function connect(port: MessagePort): void {
  app = port;
  tell({ kind: 'here' });
  ready
    .then(() => {
      readJournal().forEach((commit) => tell({ kind: 'commit', commit, isLeft: true }));
      tell({ kind: 'ready' });
    })
    .catch((error: unknown) => tell({ kind: 'ready', error: String(error) }));
  port.onmessage = ({ data }: MessageEvent<AppMessage>) => {
    switch (data.kind) {
      case 'show':
        return void (ready = ready.then(() => show(data)));
      case 'post':
        return page.postMessage(data.data, '*');
      case 'keep':
        runtime?.keep();
        // no message to the page, as packages get confused by messages that are not meant for them
        return void dispatchEvent(new Event('kestroKeep'));
      case 'saved':
        return writeJournal(readJournal().filter(({ id }) => id !== data.id));
    }
  };
}

async function show({ url: next, start }: AppMessage & { kind: 'show' }): Promise<void> {
  runtime?.leave();
  // lets the page end before another one begins, as its last calls still refer to its own data
  if (url !== BLANK) await open(BLANK);
  if (start) runtime?.start(start, save);
  void open(next);
}

function open(next: string): Promise<unknown> {
  page.location.replace((url = next));
  return new Promise((done) => frame.addEventListener('load', done, { once: true }));
}

/** Adds the script for links to a page and to the pages in its frames. Pages of other sites are left out. */
function watchLinks(window: Window): void {
  try {
    const { document } = window;
    const script = document.createElement('script');
    Object.assign(window, { kestroFramePage: self });
    script.textContent = FRAME_LINKS;
    (document.head ?? document.documentElement).append(script);
    script.remove();
    for (const inner of document.querySelectorAll<HTMLIFrameElement | HTMLFrameElement>('iframe, frame')) {
      if (inner.contentDocument?.readyState === 'complete' && inner.contentWindow) watchLinks(inner.contentWindow);
      inner.addEventListener('load', () => inner.contentWindow && watchLinks(inner.contentWindow));
    }
  } catch {
    // this frame shows another site, which the app must not change
  }
}

function save(results: unknown): void {
  const commit: Commit = { id: crypto.randomUUID(), time: Date.now(), results };
  try {
    writeJournal([...readJournal(), commit]);
  } catch (error) {
    // The storage is full. The results still reach the app unless the tab is closed right now.
    console.error(error);
  }
  tell({ kind: 'commit', commit });
}

function readJournal(): Commit[] {
  return hasJournal ? (JSON.parse(localStorage.getItem(JOURNAL) ?? '[]') as Commit[]) : [];
}

function writeJournal(commits: Commit[]): void {
  if (hasJournal) localStorage.setItem(JOURNAL, JSON.stringify(commits));
}
