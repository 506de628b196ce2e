import type { PageCall, PageReport } from '@/protocol';

/** How long to wait for an answer of the page, in milliseconds. */
const ANSWER_TIMEOUT = 10000;

interface PendingCall {
  resolve: (value: unknown) => void;
  reject: (error: Error) => void;
}

/** Exchanges messages with the page in a frame. This only works for pages with the script from `page-report.ts`. */
export class PageChannel {
  /** Origin of the page in the frame. `undefined` until the page has sent a message. */
  private origin?: string;
  private readonly calls = new Map<number, PendingCall>();
  private lastCall = 0;
  private readonly listener = (event: MessageEvent<PageReport>): void => this.receive(event);

  constructor(
    private readonly frame: HTMLIFrameElement,
    private readonly onReport: (report: PageReport) => void,
  ) {
    window.addEventListener('message', this.listener);
  }

  get hasReported(): boolean {
    return !!this.origin;
  }

  execute(code: string): Promise<unknown> {
    return new Promise((resolve, reject) => {
      if (!this.origin) return reject(new Error('The page runs no scripts of the app.'));

      const id = ++this.lastCall;
      const timer = setTimeout(() => this.calls.get(id)?.reject(new Error('The page did not answer.')), ANSWER_TIMEOUT);
      const settle = (): void => {
        clearTimeout(timer);
        this.calls.delete(id);
      };
      this.calls.set(id, {
        resolve: (value) => {
          settle();
          resolve(value);
        },
        reject: (error) => {
          settle();
          reject(error);
        },
      });
      this.frame.contentWindow?.postMessage({ kestro: 'execute', id, code } satisfies PageCall, this.origin);
    });
  }

  /** Must be called when another page is loaded. */
  reset(): void {
    this.origin = undefined;
    this.calls.forEach((call) => call.reject(new Error('The page was left.')));
  }

  dispose(): void {
    window.removeEventListener('message', this.listener);
    this.reset();
  }

  private receive({ source, origin, data }: MessageEvent<PageReport>): void {
    if (!data?.kestro) return;
    // browsers name no source any more when the page has gone
    const hasGone = !source && data.kestro === 'leave' && origin === this.origin;
    if (source !== this.frame.contentWindow && !hasGone) return;

    switch (data.kestro) {
      case 'start':
      case 'stop': {
        if (!URL.canParse(data.url)) return;
        const address = new URL(data.url);
        // the page claims to belong to another site, so the message is ignored
        if (/^https?:$/.test(address.protocol) && address.origin !== origin) return;
        this.origin = origin;
        break;
      }
      case 'leave':
        this.reset();
        break;
      case 'result': {
        const call = this.calls.get(data.id);
        if (data.error === undefined) call?.resolve(data.value);
        else call?.reject(new Error(data.error));
        break;
      }
    }
    this.onReport(data);
  }
}
