import { Md5 } from 'ts-md5';
import { confineFrame, isPdfFile } from '@/device/frame-sandbox';
import { localUrls } from '@/device/local-urls/local-urls';
import { LOCAL_PATH, localPath } from '@/device/local-urls/paths';
import { announcePage } from './announce-page';
import { type AppMessage, type Commit, FRAME_PATH, type FrameMessage, type WantedFile } from './messages';

/**
 * The folder whose files belong together: a package, a single file of the file pool, or all H5P contents of an account
 * with their libraries.
 */
const PACKAGE = /^sites\/[^/]+\/(?:h5p|[^/]+\/[^/]+)(?=\/|$)/;
/** Folder of the app's libraries that stored pages may load. */
const LIBRARIES = '/assets/lib/';
/** How long to wait for the next sign of the frame page, in milliseconds. On a slow phone, it may need longer in all. */
const PATIENCE = 10000;

export interface ContentFrameOptions {
  /**
   * Origin of the stored pages, such as "https://*.content.example". The star is replaced by an id of the package.
   * Without a star, all packages have the same origin and can read each other's data.
   */
  origin: string;
  readFile(path: string): Promise<File>;
  allowMicrophone?: boolean;
  onLoad?(): void;
  /**
   * Receives what was done in a package. Must resolve only when it is stored. If that doesn't happen, it comes again at
   * the next start, and sometimes even if it does: browsers write late to the disk that it is done. Without this
   * function, the results are announced as messages of the page.
   *
   * @param isLeft Whether it is from an earlier start.
   */
  onCommit?(commit: Commit, isLeft: boolean): Promise<void>;
}

/**
 * Shows stored pages, which other people have written. They have an origin of their own, so that they can't access the
 * app and its data.
 */
export class ContentFrame {
  /** Rejects if the frame page can't be loaded, or if the browser doesn't let pages in frames store anything. */
  readonly ready: Promise<void>;
  private readonly folder: string;
  private readonly origin: string;
  private readonly hasOwnOrigin: boolean;
  private readonly isPdf: boolean;
  private port?: MessagePort;
  /** The last message that told the frame page what to show. */
  private page?: AppMessage;
  private readonly disposing = new AbortController();
  private settle!: (error?: string) => void;
  private timer?: ReturnType<typeof setTimeout>;
  private saving = Promise.resolve();

  /** @param url Local address of any file of the package. */
  constructor(
    private readonly element: HTMLIFrameElement,
    url: string,
    private readonly options: ContentFrameOptions,
  ) {
    const [folder] = PACKAGE.exec(localPath(url) ?? '') ?? [];
    if (!folder) throw new Error(`"${url}" belongs to no package.`);
    this.folder = folder;
    this.hasOwnOrigin = options.origin.includes('*');
    this.origin = options.origin.replace('*', Md5.hashStr(folder));
    this.ready = new Promise((done, fail) => (this.settle = (error) => (error ? fail(new Error(error)) : done())));
    // prevents an error about an unhandled rejection if nobody waits for it
    this.ready.catch(() => undefined);
    const { signal } = this.disposing;
    this.waitForSign();
    signal.addEventListener('abort', () => clearTimeout(this.timer));
    // also happens when the frame page reloads itself
    element.addEventListener('load', () => this.connect(), { signal });

    this.isPdf = isPdfFile(url);
    confineFrame(element, this.isPdf);
    element.allow = `fullscreen; autoplay; unload${options.allowMicrophone ? '; microphone' : ''}`;
    element.src = localUrls.toUrl(folder).replace(location.origin + LOCAL_PATH, this.origin + FRAME_PATH);
  }

  /** Whether this frame can show a page. It can if the page belongs to the same package. */
  has(url: string): boolean {
    return PACKAGE.exec(localPath(url) ?? '')?.[0] === this.folder && isPdfFile(url) === this.isPdf;
  }

  /** @param start Data that the package needs at its start, such as earlier results. */
  show(url: string, start?: unknown): void {
    const { pathname, search, hash } = new URL(url);
    this.page = { kind: 'show', url: pathname + search + hash, start };
    this.tell(this.page);
  }

  /** Posts a message to the page. */
  post(data: unknown): void {
    this.tell({ kind: 'post', data });
  }

  /** Has the package say now what it would only say when it is closed. */
  keep(): void {
    this.tell({ kind: 'keep' });
  }

  /**
   * Resolves when all results that have arrived so far are stored. After `ready`, this includes the results that were
   * left over from earlier.
   */
  whenSaved(): Promise<void> {
    return this.saving;
  }

  /**
   * Ends the use of the element, so that it can show something else. The last messages of the package are still
   * handled.
   */
  dispose(): void {
    this.disposing.abort();
    this.element.removeAttribute('allow');
  }

  private waitForSign(): void {
    clearTimeout(this.timer);
    if (!this.disposing.signal.aborted)
      this.timer = setTimeout(() => this.settle('The frame page does not come.'), PATIENCE);
  }

  private connect(): void {
    this.waitForSign();
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = (event: MessageEvent<FrameMessage>) => this.receive(event);
    this.port = port1;
    // if the frame shows another page meanwhile, that page doesn't get the port, as its origin is different
    this.element.contentWindow?.postMessage(this.hasOwnOrigin, this.origin, [port2]);
    if (this.page) this.tell(this.page);
  }

  private tell(message: AppMessage): void {
    this.port?.postMessage(message);
  }

  private receive({ data, ports: [answer] }: MessageEvent<FrameMessage>): void {
    switch (data.kind) {
      case 'here':
        return this.waitForSign();
      case 'ready':
        return this.settle(data.error);
      case 'loaded':
        return this.disposing.signal.aborted ? undefined : this.options.onLoad?.();
      case 'file':
        return void this.findFile(data)
          .catch(() => undefined)
          .then((file) => answer?.postMessage(file));
      case 'post':
        return this.announce(data.data);
      case 'commit':
        return void (this.saving = this.saving
          .then(() => this.save(data.commit, data.isLeft))
          .catch((error: unknown) => console.error(error)));
    }
  }

  /** Passes a message of the page on to those who listen for messages of frames. */
  private announce(data: unknown): void {
    const message = new MessageEvent('message', { data, origin: this.origin });
    // Firefox doesn't accept a window of another origin in the options of the constructor
    Object.defineProperty(message, 'source', { value: this.element.contentWindow });
    dispatchEvent(message);
  }

  /**
   * A malicious page can send requests in the name of the frame page. So only files of the package and the app's
   * libraries are answered.
   */
  private async findFile({ path, isPage }: WantedFile): Promise<Blob | undefined> {
    const url = new URL(path, location.origin);
    const file = localPath(url.href);
    if (file === this.folder || file?.startsWith(`${this.folder}/`)) {
      const content = await this.options.readFile(file);
      // added here and not in the frame page, as Safari doesn't let pages of other origins read the app's files
      return isPage && content.type.startsWith('text/html') ? announcePage(content) : content;
    }
    if (url.origin !== location.origin || !url.pathname.startsWith(LIBRARIES)) return undefined;

    const answer = await fetch(url);
    return answer.ok ? answer.blob() : undefined;
  }

  /** Has results stored, and tells the frame page so. If it is gone by then, they come again at the next start. */
  private async save(commit: Commit, isLeft = false): Promise<void> {
    if (this.options.onCommit) await this.options.onCommit(commit, isLeft);
    else if (isLeft)
      return; // they wait for somebody who can deal with them
    else this.announce(commit.results);
    this.tell({ kind: 'saved', id: commit.id });
  }
}

/**
 * Stores the frame page of a package on the device, so that the package opens without a connection, even if it was
 * never opened before.
 */
export async function keepFramePage(folder: string, options: ContentFrameOptions): Promise<void> {
  const element = document.body.appendChild(Object.assign(document.createElement('iframe'), { hidden: true }));
  const { ready } = new ContentFrame(element, localUrls.toUrl(folder), options);
  await ready.finally(() => element.remove());
}
