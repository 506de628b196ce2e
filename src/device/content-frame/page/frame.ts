import type { AppMessage, Commit, ContentRuntime, FrameMessage, WantedFile } from '../messages';

/** Script that sends links and windows of the pages the app's way. */
declare const FRAME_LINKS: string;

const BLANK = 'about:blank';
/** Commits on their way to the app: the tab may close before they arrive. Only where no other package can write some. */
const JOURNAL = `commits:${location.pathname}`;
let hasJournal = false;
/** Comes with the page, in a script before this one. */
const { contentRuntime: runtime } = window as Window & { contentRuntime?: ContentRuntime };
const frame = document.querySelector('iframe')!;
const page = frame.contentWindow!;
const worker = navigator.serviceWorker;
let ready: Promise<unknown> = worker.register('/sw.js').then(() => worker.ready);
let url = BLANK;
let app: MessagePort | undefined;

addEventListener('message', ({ source, ports, data: hasOwnOrigin }: MessageEvent<boolean>) => {
  if (source !== parent || !ports[0] || app) return;
  hasJournal = hasOwnOrigin;
  connect(ports[0]);
});
worker.addEventListener('message', ({ data, ports }: MessageEvent<WantedFile>) => tell({ kind: 'file', ...data }, ports[0]));
worker.startMessages();
frame.addEventListener('load', () => {
  if (url === BLANK) return;
  watchLinks(page);
  tell({ kind: 'loaded' });
});
addEventListener('pagehide', () => runtime?.leave());
document.addEventListener('visibilitychange', () => document.hidden && runtime?.keep()); // phones end apps in the background without a word
// What a page posts while its frame is being removed gets lost, except through a port.
window.postMessage = (data: unknown) => tell({ kind: 'post', data });
Object.assign(window, { kestroWatch: watchLinks }); // stored pages begin with a call of it

function tell(message: FrameMessage, port?: MessagePort): void {
  app?.postMessage(message, port ? [port] : []);
}

function connect(port: MessagePort): void {
  app = port;
  ready.then(() => {
    readJournal().forEach((commit) => tell({ kind: 'commit', commit }));
    tell({ kind: 'ready' });
  }).catch((error: unknown) => tell({ kind: 'ready', error: String(error) }));
  port.onmessage = ({ data }: MessageEvent<AppMessage>) => {
    switch (data.kind) {
      case 'show': return void (ready = ready.then(() => show(data)));
      case 'post': return page.postMessage(data.data, '*');
      case 'saved':
        writeJournal(readJournal().filter(({ id }) => id !== data.id));
        tell({ kind: 'forgotten', id: data.id });
    }
  };
}

async function show({ url: next, start }: AppMessage & { kind: 'show' }): Promise<void> {
  runtime?.leave();
  if (url !== BLANK) await open(BLANK); // with its last calls a page means what it has known
  if (start) runtime?.start(start, save);
  void open(next);
}

function open(next: string): Promise<unknown> {
  page.location.replace(url = next);
  return new Promise((done) => frame.addEventListener('load', done, { once: true }));
}

/** Adds the script to a page and to those in its frames, as far as they are stored ones, too. */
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
    // the frame has gone to another site, where links are that site's business
  }
}

function save(results: unknown): void {
  const commit: Commit = { id: crypto.randomUUID(), results };
  try {
    writeJournal([...readJournal(), commit]);
  } catch (error) {
    console.error(error); // no room: it still arrives unless the tab closes just now
  }
  tell({ kind: 'commit', commit });
}

function readJournal(): Commit[] {
  return hasJournal ? JSON.parse(localStorage.getItem(JOURNAL) ?? '[]') as Commit[] : [];
}

function writeJournal(commits: Commit[]): void {
  if (hasJournal) localStorage.setItem(JOURNAL, JSON.stringify(commits));
}
