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
  /** The file was downloaded again, and its copy has changed. */
  changed(): void;
  /** The downloaded copy was deleted. */
  deleted(): void;
}

/** Watches the downloaded copy of a file that is shown in an element. */
export class FileWatcher {
  private readonly stopping = new AbortController();
  private readonly starting: Promise<void | undefined>;
  private state?: string;

  constructor(
    readonly file: WatchedFile,
    private readonly callbacks: FileWatcherCallbacks,
  ) {
    this.starting = CoreUtils.ignoreErrors(this.start()); // if this fails, the element keeps its address
  }

  /**
   * Downloads the file when the user taps or plays the element, whatever its size. On mobile data, this isn't done, as
   * it could be expensive.
   */
  downloadOn(element: Element, eventName: 'click' | 'play'): void {
    element.addEventListener(eventName, () => void CoreUtils.ignoreErrors(this.download()), {
      signal: this.stopping.signal,
    });
  }

  stop(): void {
    this.stopping.abort();
  }

  private async download(): Promise<void> {
    // the user may tap before the file is being watched
    await this.starting;
    const { siteId, url, component, componentId } = this.file;
    const { state } = this;
    if (!state || state === CoreConstants.DOWNLOADED || state === CoreConstants.DOWNLOADING || !CoreNetwork.isWifi())
      return;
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
