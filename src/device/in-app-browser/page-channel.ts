import type { PageCall, PageReport } from '@/protocol';

/** A page that has not answered by then will not, in milliseconds. */
const ANSWER_TIMEOUT = 10000;

interface PendingCall {
  resolve: (value: unknown) => void;
  reject: (error: Error) => void;
}

/** Talks to the page in a frame. Only pages that carry the report script take part. */
export class PageChannel {
  /** Where the page in the frame comes from; unknown while it has not reported. */
  private origin?: string;
  private readonly calls = new Map<number, PendingCall>();
  private lastCall = 0;
  private readonly listener = (event: MessageEvent<PageReport>): void => this.receive(event);

  constructor(private readonly frame: HTMLIFrameElement, private readonly onReport: (report: PageReport) => void) {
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
        resolve: (value) => { settle(); resolve(value); },
        reject: (error) => { settle(); reject(error); },
      });
      this.frame.contentWindow?.postMessage({ kestro: 'execute', id, code } satisfies PageCall, this.origin);
    });
  }

  /** Forgets the page: another one takes its place. */
  reset(): void {
    this.origin = undefined;
    this.calls.forEach((call) => call.reject(new Error('The page was left.')));
  }

  dispose(): void {
    window.removeEventListener('message', this.listener);
    this.reset();
  }

  private receive({ source, origin, data }: MessageEvent<PageReport>): void {
    if (source !== this.frame.contentWindow || !data?.kestro) return;

    switch (data.kestro) {
      case 'start': case 'stop': {
        if (!URL.canParse(data.url)) return;
        const address = new URL(data.url);
        if (/^https?:$/.test(address.protocol) && address.origin !== origin) return; // it claims to be another site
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
