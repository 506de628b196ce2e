import { CoreConstants } from '@/core/constants';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreFilepoolFileAction, type CoreFilepoolFileEventData } from '@/core/services/filepool/types';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';

export interface WatchedFile {
  siteId: string;
  url: string;
  component?: string;
  componentId?: string | number;
}

interface FileWatcherCallbacks {
  /** There is another copy of the file now. */
  changed(): void;
  /** The device has no copy any more. */
  deleted(): void;
}

/** Follows what happens to a file that an element shows. */
export class FileWatcher {
  private readonly stopping = new AbortController();
  private readonly starting: Promise<void | undefined>;
  private state?: string;

  constructor(readonly file: WatchedFile, private readonly callbacks: FileWatcherCallbacks) {
    this.starting = CoreUtils.ignoreErrors(this.start()); // the element keeps the address that it has
  }

  /** Downloads the file, however large it is, once the user shows interest in it. On mobile data that would be too dear. */
  downloadOn(element: Element, eventName: 'click' | 'play'): void {
    element.addEventListener(eventName, () => void CoreUtils.ignoreErrors(this.download()), { signal: this.stopping.signal });
  }

  stop(): void {
    this.stopping.abort();
  }

  private async download(): Promise<void> {
    await this.starting; // the user may be faster
    const { siteId, url, component, componentId } = this.file;
    const { state } = this;
    if (!state || state === CoreConstants.DOWNLOADED || state === CoreConstants.DOWNLOADING || !CoreNetwork.isWifi()) return;
    await CoreFilepool.getUrlByUrl(siteId, url, component, componentId, 0, false);
  }

  private async start(): Promise<void> {
    const { siteId, url } = this.file;
    const eventName = await CoreFilepool.getFileEventNameByUrl(siteId, url);
    if (this.stopping.signal.aborted) return;
    const observer = CoreEvents.on(eventName, (event) => void this.update(event));
    this.stopping.signal.addEventListener('abort', () => observer.off());
    this.state ??= await CoreFilepool.getFileStateByUrl(siteId, url);
  }

  private async update({ action, success }: CoreFilepoolFileEventData): Promise<void> {
    if (action === CoreFilepoolFileAction.DOWNLOAD && success === false) return;
    if (action === CoreFilepoolFileAction.DELETED) {
      this.state = CoreConstants.NOT_DOWNLOADED;
      return this.callbacks.deleted();
    }

    const state = await CoreFilepool.getFileStateByUrl(this.file.siteId, this.file.url);
    if (state === this.state || this.stopping.signal.aborted) return;
    this.state = state;
    if (state !== CoreConstants.DOWNLOADING) this.callbacks.changed();
  }
}
