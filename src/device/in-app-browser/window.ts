import { filter, map, type Observable, Subject } from 'rxjs';
import type { PageReport } from '@/protocol';
import { checkAddress } from '../addresses';
import { FRAME_SANDBOX, isPdfFile } from '../frame-sandbox';
import type { InAppBrowserEvents, InAppBrowserOptions, InAppBrowserWindow } from '../in-app-browser';
import { createButton, DeviceScreen } from '../screens/screen';
import { separateSession } from '../separate-session';
import type { DeviceSystemBrowser } from '../system-browser';
import { deviceTexts } from '../texts';
import { PageChannel } from './page-channel';

type EventName = keyof InAppBrowserEvents;

/**
 * How long to wait for the message of a page after the frame has loaded, in milliseconds. The message may arrive later
 * than that event.
 */
const REPORT_DELAY = 250;

// Permissions of the pages. Camera, microphone and position are not among them, as the user has only allowed these for
// the app.
const ALLOWED = 'autoplay; clipboard-write; encrypted-media; fullscreen; picture-in-picture';

const STYLES = `
  /* The end of a long name tells whose page this is, so the beginning is cut off. */
  h1 { display: flex; justify-content: flex-end; direction: ltr; }
  h1::after { flex: 1; content: ''; }
  h1:dir(rtl)::after { flex: none; }
  iframe { flex: 1; width: 100%; border: 0; background: #fff; color-scheme: light; }
  main > button { margin: auto; }
  iframe + button { margin: .75rem auto calc(.75rem + var(--ion-safe-area-bottom, 0px)); }
  .loading::before {
    content: ''; position: absolute; inset: 0 0 auto; height: 3px; background: var(--accent); transform-origin: 0 0;
    animation: load 8s cubic-bezier(0, .6, .3, 1) forwards;
  }
  @keyframes load { from { transform: scaleX(0); } to { transform: scaleX(.95); } }
`;

/** A frame on top of the app, with a bar that shows which site the page belongs to. */
export class FrameBrowserWindow implements InAppBrowserWindow {
  private readonly events = new Subject<{ name: EventName; data: unknown }>();
  private readonly screen: DeviceScreen;
  private readonly frame = document.createElement('iframe');
  private readonly page: PageChannel;
  private readonly outsideButton = this.createOutsideButton();
  /** The address that was requested or reported last. The page may have gone to another one since. */
  private url = '';
  private options: InAppBrowserOptions = {};
  /** Address for opening the page in another browser, if the first one only works once. */
  private originalUrl?: string;
  /** Whether the requested page is still loading. */
  private isOpening = false;

  constructor(
    private readonly systemBrowser: DeviceSystemBrowser,
    options: InAppBrowserOptions,
  ) {
    this.screen = new DeviceScreen({ title: '', closeText: options.closebuttoncaption, styles: STYLES });
    this.screen.addAction('openOutside', deviceTexts.openOutside, () => this.openOutside());
    this.page = new PageChannel(this.frame, (report) => this.handleReport(report));
    this.frame.allow = ALLOWED;
    this.frame.setAttribute('sandbox', FRAME_SANDBOX);
    this.frame.addEventListener('load', () => this.handleLoad());
    void this.screen.closed.then(() => {
      this.page.dispose();
      this.emit('exit', { url: this.url });
      this.events.complete();
    });
  }

  on<Name extends EventName>(name: Name): Observable<InAppBrowserEvents[Name]> {
    return this.events.pipe(
      filter((event) => event.name === name),
      map((event) => event.data as InAppBrowserEvents[Name]),
    );
  }

  async executeScript({ code }: { code: string }): Promise<unknown[]> {
    return [await this.page.execute(code)];
  }

  close(): void {
    this.screen.close();
  }

  go(address: URL, options: InAppBrowserOptions): void {
    const { clearsessioncache, originalUrl, onlyOutside } = options;
    this.options = options;
    this.page.reset();
    this.isOpening = true;
    this.url = address.href;
    // browsers don't show PDF files in frames with a sandbox
    const isOutside = onlyOutside || isPdfFile(originalUrl ?? address.href);
    // The page isn't loaded here then. So the first address, which may log the user in, can still be used.
    this.originalUrl = isOutside ? undefined : originalUrl;
    if (isOutside) {
      this.screen.body.replaceChildren(this.outsideButton);
    } else {
      this.outsideButton.remove();
      separateSession(this.frame, clearsessioncache === 'yes');
      this.frame.src = address.href;
      // added only now, as a frame without an address would report that it has loaded
      if (!this.frame.isConnected) this.screen.body.replaceChildren(this.frame);
    }
    this.title = isOutside ? address.host : deviceTexts.loading;
    this.screen.body.classList.toggle('loading', !isOutside);
    // later, as the caller can only listen to events after this function has returned
    queueMicrotask(() => this.emit('loadstart', { url: address.href }));
  }

  private openOutside(): void {
    const url = this.originalUrl ?? this.url;
    void (this.options.openOutside?.(url) ?? this.systemBrowser.open(url));
    this.close();
  }

  private createOutsideButton(): HTMLButtonElement {
    const button = Object.assign(createButton(deviceTexts.openOutside), { className: 'filled' });
    button.addEventListener('click', () => this.openOutside());
    return button;
  }

  private emit<Name extends EventName>(name: Name, data: InAppBrowserEvents[Name]): void {
    this.events.next({ name, data });
  }

  /**
   * The bar only names a host that the page has reported. The one that was requested may have sent the user on to any
   * other, which could look the same and ask for his password.
   */
  private set title(title: string) {
    this.screen.title = title;
    this.frame.title = title;
  }

  private handleReport(report: PageReport): void {
    switch (report.kestro) {
      case 'start':
        return this.handleStart(report.url);
      case 'stop':
        return this.emit('loadstop', { url: report.url });
      case 'leave':
        this.title = deviceTexts.loading;
        return void this.screen.body.classList.add('loading');
      case 'message': {
        const data = parse(report.text);
        if (data !== undefined) this.emit('message', { data });
      }
    }
  }

  private handleStart(url: string): void {
    // the event for this address was sent when it was opened
    const isKnown = this.isOpening && url === this.url;
    if (/^https?:/.test(url)) {
      this.isOpening = false;
      if (url !== this.url) this.originalUrl = undefined;
      this.url = url;
      this.title = new URL(url).host;
      this.outsideButton.remove();
    }
    if (!isKnown) this.emit('loadstart', { url });
  }

  private handleLoad(): void {
    this.screen.body.classList.remove('loading');
    setTimeout(() => {
      if (this.page.hasReported) return;
      // this page belongs to another site and reports nothing
      this.title = deviceTexts.unknownAddress;
      if (this.options.offersOutside) this.screen.body.append(this.outsideButton);
      if (this.isOpening) this.emit('loadstop', { url: this.url });
      this.isOpening = false;
    }, REPORT_DELAY);
  }
}

/** Answers `undefined` if the text is not JSON, as the message is not for the app then. */
function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/**
 * Parses an address. Without one, answers that of an empty window, as scripts often open a window first and fill it
 * later.
 */
export function toAddress(url: string): URL {
  return checkAddress(url || 'about:blank');
}
