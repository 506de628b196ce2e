import { Md5 } from 'ts-md5';
import { confineFrame, isPdfFile } from '@/device/frame-sandbox';
import { localUrls } from '@/device/local-urls/local-urls';
import { LOCAL_PATH, localPath } from '@/device/local-urls/paths';
import { announcePage } from './announce-page';
import { type AppMessage, type Commit, FRAME_PATH, type FrameMessage, type WantedFile } from './messages';

/** What belongs together: a package or a single file of the pool, or the H5P contents of an account with their libraries. */
const PACKAGE = /^sites\/[^/]+\/(?:h5p|[^/]+\/[^/]+)(?=\/|$)/;
/** Libraries of the app that pages may load. */
const LIBRARIES = '/assets/lib/';
/** A frame page that has not come by then will not, in milliseconds. */
const PATIENCE = 10000;

export interface ContentFrameOptions {
  /**
   * Where the pages live, as in "https://*.content.example". The star stands for the package: without one, all packages share what they
   * store.
   */
  origin: string;
  readFile(path: string): Promise<File>;
  allowMicrophone?: boolean;
  onLoad?(): void;
  /** Told the results of a package. Resolved once they are stored; those that are not come again at the next start. */
  onCommit?(results: unknown): Promise<void>;
}

/** Shows stored pages of others. They are of another origin: the app, and all that it keeps, is out of their reach. */
export class ContentFrame {
  /** Rejects when the frame page is out of reach, or the browser doesn't let framed pages store anything. */
  readonly ready: Promise<void>;
  private readonly folder: string;
  private readonly origin: string;
  private readonly hasOwnOrigin: boolean;
  private readonly isPdf: boolean;
  private port?: MessagePort;
  /** What the frame page was last asked to show. */
  private page?: AppMessage;
  private readonly disposing = new AbortController();
  private settle!: (error?: string) => void;
  private saving = Promise.resolve();

  /** @param url Local address of any file of the package. */
  constructor(private readonly element: HTMLIFrameElement, url: string, private readonly options: ContentFrameOptions) {
    const [folder] = PACKAGE.exec(localPath(url) ?? '') ?? [];
    if (!folder) throw new Error(`"${url}" belongs to no package.`);
    this.folder = folder;
    this.hasOwnOrigin = options.origin.includes('*');
    this.origin = options.origin.replace('*', Md5.hashStr(folder));
    this.ready = new Promise((done, fail) => this.settle = (error) => error ? fail(new Error(error)) : done());
    this.ready.catch(() => undefined); // told to those who wait for it
    const { signal } = this.disposing;
    const timer = setTimeout(() => this.settle('The frame page does not come.'), PATIENCE);
    signal.addEventListener('abort', () => clearTimeout(timer));
    element.addEventListener('load', () => this.connect(), { signal }); // again when the page has reloaded itself

    this.isPdf = isPdfFile(url);
    confineFrame(element, this.isPdf);
    element.allow = `fullscreen; autoplay; unload${options.allowMicrophone ? '; microphone' : ''}`;
    element.src = localUrls.toUrl(folder).replace(location.origin + LOCAL_PATH, this.origin + FRAME_PATH);
  }

  /** Whether this frame can show a page, as it belongs to the same package. */
  has(url: string): boolean {
    return PACKAGE.exec(localPath(url) ?? '')?.[0] === this.folder && isPdfFile(url) === this.isPdf;
  }

  /** @param start What the package starts with, for packages that talk to the window around them. */
  show(url: string, start?: unknown): void {
    const { pathname, search, hash } = new URL(url);
    this.page = { kind: 'show', url: pathname + search + hash, start };
    this.tell(this.page);
  }

  /** Posts a message to the page. */
  post(data: unknown): void {
    this.tell({ kind: 'post', data });
  }

  /** Resolved when all results that have come so far were treated. With `ready`, all have come that were left from the last time. */
  whenSaved(): Promise<void> {
    return this.saving;
  }

  /** Lets go of the element, so that it can show something else. What the package still has to say is heard. */
  dispose(): void {
    this.disposing.abort();
    this.element.removeAttribute('allow');
  }

  private connect(): void {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = (event: MessageEvent<FrameMessage>) => this.receive(event);
    this.port = port1;
    this.element.contentWindow?.postMessage(this.hasOwnOrigin, this.origin, [port2]); // if it shows something else by now, the port arrives nowhere
    if (this.page) this.tell(this.page);
  }

  private tell(message: AppMessage): void {
    this.port?.postMessage(message);
  }

  private receive({ data, ports: [answer] }: MessageEvent<FrameMessage>): void {
    switch (data.kind) {
      case 'ready': return this.settle(data.error);
      case 'loaded': return this.disposing.signal.aborted ? undefined : this.options.onLoad?.();
      case 'file': return void this.findFile(data).catch(() => undefined).then((file) => answer?.postMessage(file));
      case 'post': return this.announce(data.data);
      case 'commit': return void (this.saving = this.saving.then(() => this.save(data.commit)).catch((error: unknown) => console.error(error)));
      case 'forgotten': return this.writeSaved(this.readSaved().filter((id) => id !== data.id));
    }
  }

  /** Tells those who listen to frames what the page has posted. */
  private announce(data: unknown): void {
    const message = new MessageEvent('message', { data, origin: this.origin });
    // as an option, Firefox refuses the window of another origin
    Object.defineProperty(message, 'source', { value: this.element.contentWindow });
    dispatchEvent(message);
  }

  /** A hostile page has the frame page in its hands as well: whatever is asked for here, only files of the package are given. */
  private async findFile({ path, isPage }: WantedFile): Promise<Blob | undefined> {
    const url = new URL(path, location.origin);
    const file = localPath(url.href);
    if (file === this.folder || file?.startsWith(`${this.folder}/`)) {
      const content = await this.options.readFile(file);
      // here, as Safari lets nobody at the content's host look into a file of the app
      return isPage && content.type.startsWith('text/html') ? announcePage(content) : content;
    }
    if (url.origin !== location.origin || !url.pathname.startsWith(LIBRARIES)) return undefined;

    const answer = await fetch(url);
    return answer.ok ? answer.blob() : undefined;
  }

  /** Once its frame is gone, nobody hears that a commit is saved. It then comes again at the next start. */
  private async save(commit: Commit): Promise<void> {
    if (!this.readSaved().includes(commit.id)) {
      await this.options.onCommit?.(commit.results);
      this.writeSaved([...this.readSaved(), commit.id]);
    }
    this.tell({ kind: 'saved', id: commit.id });
  }

  private readSaved(): string[] {
    return JSON.parse(localStorage.getItem(`saved:${this.folder}`) ?? '[]') as string[];
  }

  private writeSaved(ids: string[]): void {
    if (ids.length) localStorage.setItem(`saved:${this.folder}`, JSON.stringify(ids));
    else localStorage.removeItem(`saved:${this.folder}`);
  }
}

/** Brings the frame page of a package to the device: it has to open without a line, also when nobody has opened it yet. */
export async function keepFramePage(folder: string, options: ContentFrameOptions): Promise<void> {
  const element = document.body.appendChild(Object.assign(document.createElement('iframe'), { hidden: true }));
  const { ready } = new ContentFrame(element, localUrls.toUrl(folder), options);
  await ready.finally(() => element.remove());
}
