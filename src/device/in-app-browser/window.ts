import { filter, map, type Observable, Subject } from 'rxjs';
import type { PageReport } from '@/protocol';
import { checkAddress } from '../addresses';
import { FRAME_SANDBOX, isPdfFile } from '../frame-sandbox';
import type { InAppBrowserEvents, InAppBrowserOptions, InAppBrowserWindow } from '../in-app-browser';
import { createButton, DeviceScreen } from '../screens/screen';
import type { DeviceSystemBrowser } from '../system-browser';
import { deviceTexts } from '../texts';
import { PageChannel } from './page-channel';

type EventName = keyof InAppBrowserEvents;

/** The page's own report may arrive a little later than the news that the frame has loaded, in milliseconds. */
const REPORT_DELAY = 250;

// What a page may do here is what the user has allowed the app: camera, microphone and position are not for everybody.
const ALLOWED = 'autoplay; clipboard-write; encrypted-media; fullscreen; picture-in-picture';

const STYLES = `
  iframe { flex: 1; width: 100%; border: 0; background: #fff; color-scheme: light; }
  .loading::before {
    content: ''; position: absolute; inset: 0 0 auto; height: 3px; background: var(--accent); transform-origin: 0 0;
    animation: load 8s cubic-bezier(0, .6, .3, 1) forwards;
  }
  @keyframes load { from { transform: scaleX(0); } to { transform: scaleX(.95); } }
`;

/** A frame over the app, with a bar that tells whose page it shows. */
export class FrameBrowserWindow implements InAppBrowserWindow {
  private readonly events = new Subject<{ name: EventName; data: unknown }>();
  private readonly screen: DeviceScreen;
  private readonly frame = document.createElement('iframe');
  private readonly page: PageChannel;
  /** The last known address; unknown after a link to a page that does not report. */
  private url?: string;
  /** The address to go to outside instead of the first one. */
  private originalUrl?: string;
  /** Whether the page that was asked for is still to come. */
  private isOpening = false;

  constructor(private readonly systemBrowser: DeviceSystemBrowser, options: InAppBrowserOptions) {
    this.screen = new DeviceScreen({ title: '', closeText: options.closebuttoncaption, styles: STYLES });
    this.screen.addAction('openOutside', deviceTexts.openOutside, () => this.openOutside());
    this.page = new PageChannel(this.frame, (report) => this.handleReport(report));
    this.frame.allow = ALLOWED;
    this.frame.setAttribute('sandbox', FRAME_SANDBOX);
    this.frame.addEventListener('load', () => this.handleLoad());
    void this.screen.closed.then(() => {
      this.page.dispose();
      this.emit('exit', undefined);
      this.events.complete();
    });
  }

  on<Name extends EventName>(name: Name): Observable<InAppBrowserEvents[Name]> {
    return this.events.pipe(filter((event) => event.name === name), map((event) => event.data as InAppBrowserEvents[Name]));
  }

  async executeScript({ code }: { code: string }): Promise<unknown[]> {
    return [await this.page.execute(code)];
  }

  close(): void {
    this.screen.close();
  }

  go(address: URL, { clearsessioncache, originalUrl }: InAppBrowserOptions): void {
    this.page.reset();
    this.isOpening = true;
    this.originalUrl = originalUrl;
    // a session that only this run of the app knows
    this.frame.toggleAttribute('credentialless', clearsessioncache === 'yes');
    this.frame.src = address.href;
    const isPdf = isPdfFile(originalUrl ?? address.href); // browsers show none in a frame with a sandbox
    if (isPdf) this.screen.body.replaceChildren(this.createOutsideButton());
    else if (!this.frame.isConnected) this.screen.body.replaceChildren(this.frame); // an empty frame would report to have loaded
    this.show(address.href);
    this.screen.body.classList.toggle('loading', !isPdf);
    queueMicrotask(() => this.emit('loadstart', { url: address.href })); // the caller listens from then on
  }

  private openOutside(): void {
    const url = this.originalUrl ?? this.url;
    if (url) void this.systemBrowser.open(url);
    this.close();
  }

  private createOutsideButton(): HTMLButtonElement {
    const button = Object.assign(createButton(deviceTexts.openOutside), { className: 'filled' });
    button.style.margin = 'auto';
    button.addEventListener('click', () => this.openOutside());
    return button;
  }

  private emit<Name extends EventName>(name: Name, data: InAppBrowserEvents[Name]): void {
    this.events.next({ name, data });
  }

  private show(url?: string): void {
    this.url = url;
    const host = url ? new URL(url).host : '';
    this.screen.title = host;
    this.frame.title = host;
  }

  private handleReport(report: PageReport): void {
    switch (report.kestro) {
      case 'start': return this.handleStart(report.url);
      case 'stop': return this.emit('loadstop', { url: report.url });
      case 'leave': return void this.screen.body.classList.add('loading');
      case 'message': {
        const data = parse(report.text);
        if (data !== undefined) this.emit('message', { data });
      }
    }
  }

  private handleStart(url: string): void {
    const isKnown = this.isOpening && url === this.url; // told when it was opened
    if (/^https?:/.test(url)) {
      this.isOpening = false;
      if (url !== this.url) this.originalUrl = undefined;
      this.show(url);
    }
    if (!isKnown) this.emit('loadstart', { url });
  }

  private handleLoad(): void {
    this.screen.body.classList.remove('loading');
    setTimeout(() => {
      if (this.page.hasReported) return;
      // a page of somebody else: it tells nothing, so only the address that was asked for is known
      if (this.isOpening && this.url) this.emit('loadstop', { url: this.url });
      else this.show();
      this.isOpening = false;
    }, REPORT_DELAY);
  }
}

/** Nothing for what is no JSON: such a message is not for the app. */
function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** Where an empty window, which scripts like to open and fill later, begins. */
export function toAddress(url: string): URL {
  return checkAddress(url || 'about:blank');
}
