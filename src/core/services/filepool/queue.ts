import { inject, Injectable } from '@angular/core';
import { TransferError, TransferErrorCode } from '@/device/files/file-store';
import { CoreError } from '@/core/classes/errors/error';
import type { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreFile } from '@/core/services/file';
import { isDeviceFull } from '@/core/services/file/explain';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreWS } from '@/core/services/ws';
import { Translate, Zone } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreFilepoolAddresses } from './addresses';
import type { CoreFilepoolQueueEntry } from './database';
import { CoreFilepoolDownloads } from './downloads';
import { CoreFilepoolEvents } from './events';
import { CoreFilepoolQueueRecords, type QueueRequest } from './queue-records';
import { CoreFilepoolRecords } from './records';
import type { CoreFilepoolFileOptions, CoreFilepoolOnProgress } from './types';

export const QUEUE_RUNNING = 'CoreFilepool:QUEUE_RUNNING';
export const QUEUE_PAUSED = 'CoreFilepool:QUEUE_PAUSED';

/** Stops the queue without an error. */
class QueueStop extends Error {
  static readonly EMPTY = 'CoreFilepoolError:ERR_QUEUE_IS_EMPTY';
  static readonly UNAVAILABLE = 'CoreFilepoolError:ERR_FS_OR_NETWORK_UNAVAILABLE';
  static readonly ON_PAUSE = 'CoreFilepoolError:ERR_QUEUE_ON_PAUSE';
}

/** The priority of files that are only shown by a page: nobody has asked to download them, so they come last. */
const SHOWN_PRIORITY = -1;

/** Space that such files leave free, in bytes. Otherwise, the pictures of a single text could fill the device. */
const LEFT_FREE = 200_000_000;

// Larger files aren't downloaded just because a page shows them. In bytes.
export const DOWNLOAD_THRESHOLD = 2097152;
export const WIFI_DOWNLOAD_THRESHOLD = 20971520;

/** Downloads files one by one in the background, as long as there is a connection. */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolQueue {
  private readonly addresses = inject(CoreFilepoolAddresses);
  private readonly downloads = inject(CoreFilepoolDownloads);
  private readonly events = inject(CoreFilepoolEvents);
  private readonly records = inject(CoreFilepoolRecords);
  private readonly rows = inject(CoreFilepoolQueueRecords);
  private readonly logger = CoreLogger.getInstance('CoreFilepoolProvider');

  private state = QUEUE_PAUSED;
  /** Whether the queue is being processed. That may go on for a moment after a pause. */
  private processing = false;
  /** Whether a file was added that the current run may not have seen. */
  private hasNews = false;
  private readonly sizes = new Map<string, number>();

  async addByUrl(
    siteId: string,
    fileUrl: string,
    component?: string,
    componentId?: string | number,
    timemodified = 0,
    path?: string,
    onProgress?: CoreFilepoolOnProgress,
    priority = 0,
    options: CoreFilepoolFileOptions = {},
    revision?: number,
    alreadyFixed = false,
  ): Promise<void> {
    if (!CoreFile.isAvailable()) throw new CoreError('File system cannot be used.');
    if (!(await CoreSites.getSite(siteId)).canDownloadFiles())
      throw new CoreError(Translate.instant('core.cannotdownloadfiles'));

    const file = alreadyFixed
      ? { url: fileUrl, timemodified }
      : await this.addresses.fix(siteId, fileUrl, timemodified);
    const request: QueueRequest = {
      siteId,
      fileId: this.addresses.getFileIdByUrl(file.url),
      url: this.addresses.withoutSecrets(file.url),
      priority,
      revision: revision ?? this.addresses.getRevisionFromUrl(file.url),
      timemodified: file.timemodified,
      path,
      isexternalfile: options.isexternalfile,
      repositorytype: options.repositorytype,
      link: this.records.createComponentLink(component, componentId),
    };
    await this.add(request, onProgress);
  }

  /** Adds a file to the queue, and waits until it is stored. */
  async add(request: QueueRequest, onProgress?: CoreFilepoolOnProgress): Promise<void> {
    const { siteId, fileId, link } = request;
    const { promise, isNew } = await this.rows.inTurn(request, async () => {
      const row = await this.rows.get(siteId, fileId).catch(() => undefined);
      await (row ? this.rows.merge(row, request) : this.rows.insert(request));
      return { promise: this.getPromise(siteId, fileId, true, onProgress), isNew: !row };
    });
    // the download of the file may have been stopped, and is started again without waiting for a new connection
    this.checkProcessing();
    if (isNew) this.events.notifyFileDownloading(siteId, fileId, link && [link]);
    await promise;
  }

  /** Adds a file that a page shows, unless it is too large for the current connection. */
  async addIfNeeded(
    siteId: string,
    fixedUrl: string,
    component?: string,
    componentId?: string | number,
    timemodified = 0,
    checkSize = true,
    downloadUnknown = false,
    options: CoreFilepoolFileOptions = {},
    revision?: number,
  ): Promise<void> {
    if (checkSize) {
      const size = await this.getRemoteSize(fixedUrl);
      if (size > 0 ? !this.shouldDownload(size) : !(downloadUnknown && CoreNetwork.isWifi())) return;
    }
    const priority = checkSize ? SHOWN_PRIORITY : 0;
    await this.addByUrl(
      siteId,
      fixedUrl,
      component,
      componentId,
      timemodified,
      undefined,
      undefined,
      priority,
      options,
      revision,
      true,
    );
  }

  shouldDownload(size: number): boolean {
    return size <= DOWNLOAD_THRESHOLD || (CoreNetwork.isWifi() && size <= WIFI_DOWNLOAD_THRESHOLD);
  }

  getPromise(
    siteId: string,
    fileId: string,
    create = true,
    onProgress?: CoreFilepoolOnProgress,
  ): CorePromisedValue<void> | undefined {
    return this.rows.getDeferred(siteId, fileId, create, onProgress)?.promise;
  }

  /** Starts to process the queue, unless it is paused or there is no connection. */
  checkProcessing(): void {
    this.hasNews = true;
    if (!CoreFile.isAvailable() || !CoreNetwork.isOnline()) {
      this.state = QUEUE_PAUSED;
      return;
    }
    this.state = QUEUE_RUNNING;
    // Outside of the zone, as Angular would check all pages at each step otherwise.
    if (!this.processing) Zone.runOutsideAngular(() => void this.process());
  }

  /** Processes the queue until it is empty or has to stop. */
  async process(): Promise<void> {
    this.processing = true;
    let stop: unknown;
    do {
      this.hasNews = false;
      try {
        for (;;) {
          await this.processFirst();
          await nextTurn();
        }
      } catch (error) {
        stop = error;
      }
    } while (stop instanceof QueueStop && this.hasNews);

    this.logger.debug('The queue pauses', (stop as Error).message);
    this.processing = false;
    this.state = QUEUE_PAUSED;
  }

  async processFirst(): Promise<void> {
    if (this.state !== QUEUE_RUNNING) throw new QueueStop(QueueStop.ON_PAUSE);
    if (!CoreFile.isAvailable() || !CoreNetwork.isOnline()) throw new QueueStop(QueueStop.UNAVAILABLE);

    const item = await this.rows.getFirst().catch(() => {
      throw new QueueStop(QueueStop.EMPTY);
    });
    await this.processItem(item);
  }

  /** Downloads a file. Rejects when it stays in the queue to be tried again. */
  async processItem(item: CoreFilepoolQueueEntry): Promise<void> {
    const { siteId, fileId, url, path, revision = 0, timemodified = 0, repositorytype } = item;
    const isexternalfile = !!item.isexternalfile;
    const stored = await this.records.getFile(siteId, fileId);
    if (
      stored &&
      !isexternalfile &&
      !this.records.isFileOutdated(stored, revision, timemodified) &&
      (await CoreUtils.promiseWorks(CoreFile.getFile(path || (await this.records.getStoredPath(siteId, fileId)))))
    ) {
      await this.finish(item);
      return;
    }
    if (item.priority === SHOWN_PRIORITY && (await CoreFile.calculateFreeSpace()) < LEFT_FREE) {
      await this.giveUp(item, new CoreError('There is little room left.'));
      return;
    }

    const version = { revision, timemodified, isexternalfile, repositorytype };
    const tooLarge = new AbortController();
    const onProgress: CoreFilepoolOnProgress = (event) => {
      // The server may have given a wrong size: pictures in a text could fill the device.
      if (item.priority === SHOWN_PRIORITY && !this.shouldDownload(event.loaded ?? 0)) tooLarge.abort();
      Zone.run(() => this.rows.getDeferred(siteId, fileId, false)?.onProgress?.(event));
    };
    try {
      await this.downloads.download(siteId, url, version, path || undefined, onProgress, stored, tooLarge.signal);
    } catch (error) {
      await this.giveUp(item, tooLarge.signal.aborted ? new CoreError('The file is too large.') : error);
      return;
    }
    await this.finish(item, true);
  }

  /** Removes a downloaded file from the queue. If another version or path was requested meanwhile, it stays. */
  private async finish(item: CoreFilepoolQueueEntry, isNew = false): Promise<void> {
    const { siteId, fileId } = item;
    await this.rows.inTurn(item, async () => {
      const row = await this.rows.get(siteId, fileId).catch(() => item);
      const links = row.linksUnserialized;
      // the file is stored, even if it isn't known which components use it
      await this.records.addLinks(siteId, fileId, links).catch(() => undefined);
      if (versionOf(row) !== versionOf(item)) return;

      const [removal] = await Promise.allSettled([this.rows.remove(item)]);
      this.rows.settleDeferred(siteId, fileId, true);
      if (isNew) this.events.notifyFileDownloaded(siteId, fileId, links);
      // if the entry stayed in the queue, the same file would be downloaded again and again
      if (removal.status === 'rejected') throw removal.reason;
    });
  }

  private async giveUp(item: CoreFilepoolQueueEntry, error: unknown): Promise<void> {
    const { siteId, fileId, url } = item;
    const isAborted =
      error instanceof TransferError &&
      error.code === TransferErrorCode.ABORTED &&
      this.addresses.withoutSecrets(error.source) === url;
    await this.rows.inTurn(item, async () => {
      const { linksUnserialized: links, priority } = await this.rows.get(siteId, fileId).catch(() => item);
      // Somebody has asked for the file during the download. It may only have been stopped as it was too large for the
      // page that shows it, so it is tried again.
      if (priority > item.priority) return;

      const [removal] = await Promise.allSettled([isAborted ? Promise.reject(error) : this.rows.remove(item)]);
      this.rows.settleDeferred(
        siteId,
        fileId,
        false,
        isDeviceFull(error) ? Translate.instant('core.course.insufficientavailablequota') : '',
      );
      this.events.notifyFileDownloadError(siteId, fileId, links);
      if (removal.status === 'rejected') throw removal.reason;
    });
  }

  private async getRemoteSize(url: string): Promise<number> {
    const known = this.sizes.get(url);
    if (known) return known;
    if (!CoreNetwork.isOnline()) throw new CoreError(Translate.instant('core.cannotconnect'));

    const size = await CoreWS.getRemoteFileSize(url);
    if (size > 0) this.sizes.set(url, size);
    return size;
  }
}

/** The requested version and path of a file as text, to find out whether they have changed. */
function versionOf({ path, revision, timemodified }: CoreFilepoolQueueEntry): string {
  return [path || '', revision || 0, timemodified || 0].join();
}

/** Lets other tasks run. A timer would do the same, but would slow down a long queue. */
function nextTurn(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(undefined);
  });
}
