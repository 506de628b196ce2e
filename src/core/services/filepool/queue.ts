import { inject, Injectable } from '@angular/core';
import { TransferError, TransferErrorCode } from '@/device/files/file-store';
import { CoreError } from '@/core/classes/errors/error';
import type { CorePromisedValue } from '@/core/classes/promised-value';
import { CoreFile } from '@/core/services/file';
import { isDeviceFull } from '@/core/services/file/explain';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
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

/** Why the queue stops when nothing is wrong. */
class QueueStop extends Error {
  static readonly EMPTY = 'CoreFilepoolError:ERR_QUEUE_IS_EMPTY';
  static readonly UNAVAILABLE = 'CoreFilepoolError:ERR_FS_OR_NETWORK_UNAVAILABLE';
  static readonly ON_PAUSE = 'CoreFilepoolError:ERR_QUEUE_ON_PAUSE';
}

// In bytes: larger files aren't fetched just because a page shows them.
export const DOWNLOAD_THRESHOLD = 2097152;
export const WIFI_DOWNLOAD_THRESHOLD = 20971520;

/** Downloads files one by one in the background, whenever there is a network. */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolQueue {
  private readonly addresses = inject(CoreFilepoolAddresses);
  private readonly downloads = inject(CoreFilepoolDownloads);
  private readonly events = inject(CoreFilepoolEvents);
  private readonly records = inject(CoreFilepoolRecords);
  private readonly rows = inject(CoreFilepoolQueueRecords);
  private readonly logger = CoreLogger.getInstance('CoreFilepoolProvider');

  private state = QUEUE_PAUSED;
  /** Whether a pass is under way, which may outlast a pause. */
  private processing = false;
  /** Whether a file was added that the pass under way may have missed. */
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
    if (!(await CoreSites.getSite(siteId)).canDownloadFiles()) throw new CoreError(Translate.instant('core.cannotdownloadfiles'));

    const file = alreadyFixed ? { url: fileUrl, timemodified } : await this.addresses.fix(siteId, fileUrl, timemodified);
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

  /** Queues a file and waits until it is stored. */
  async add(request: QueueRequest, onProgress?: CoreFilepoolOnProgress): Promise<void> {
    const { siteId, fileId, link } = request;
    const { promise, isNew } = await this.rows.inTurn(request, async () => {
      const row = await this.rows.get(siteId, fileId).catch(() => undefined);
      await (row ? this.rows.merge(row, request) : this.rows.insert(request));
      return { promise: this.getPromise(siteId, fileId, true, onProgress), isNew: !row };
    });
    this.checkProcessing(); // who asks again for a file whose transfer was stopped need not wait for a new connection
    if (isNew) this.events.notifyFileDownloading(siteId, fileId, link && [link]);
    await promise;
  }

  /** Queues a file that a page shows, unless it is too large for the connection. */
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
    await this.addByUrl(siteId, fixedUrl, component, componentId, timemodified, undefined, undefined, 0, options, revision, true);
  }

  shouldDownload(size: number): boolean {
    return size <= DOWNLOAD_THRESHOLD || CoreNetwork.isWifi() && size <= WIFI_DOWNLOAD_THRESHOLD;
  }

  getPromise(siteId: string, fileId: string, create = true, onProgress?: CoreFilepoolOnProgress): CorePromisedValue<void> | undefined {
    return this.rows.getDeferred(siteId, fileId, create, onProgress)?.promise;
  }

  /** Starts downloading if there is something to download and nothing in the way. */
  checkProcessing(): void {
    this.hasNews = true;
    if (!CoreFile.isAvailable() || !CoreNetwork.isOnline()) {
      this.state = QUEUE_PAUSED;
      return;
    }
    this.state = QUEUE_RUNNING;
    // Every step inside the zone would have all pages checked for changes.
    if (!this.processing) Zone.runOutsideAngular(() => void this.process());
  }

  /** Works through the queue until something stops it. */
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

  /** Downloads one file. Rejects when it stays in the queue for another try. */
  async processItem(item: CoreFilepoolQueueEntry): Promise<void> {
    const { siteId, fileId, url, path, revision = 0, timemodified = 0, repositorytype } = item;
    const isexternalfile = !!item.isexternalfile;
    const stored = await this.records.getFile(siteId, fileId);
    if (stored && !isexternalfile && !this.records.isFileOutdated(stored, revision, timemodified)
      && await isOnDevice(path || await this.records.getStoredPath(siteId, fileId))) {
      await this.finish(item);
      return;
    }

    const version = { revision, timemodified, isexternalfile, repositorytype };
    const onProgress: CoreFilepoolOnProgress = (event) => Zone.run(() => this.rows.getDeferred(siteId, fileId, false)?.onProgress?.(event));
    try {
      await this.downloads.download(siteId, url, version, path || undefined, onProgress, stored);
    } catch (error) {
      await this.giveUp(item, error);
      return;
    }
    await this.finish(item, true);
  }

  /** Takes a stored file off the queue, unless somebody has asked for another version or place in the meantime. */
  private async finish(item: CoreFilepoolQueueEntry, isNew = false): Promise<void> {
    const { siteId, fileId } = item;
    await this.rows.inTurn(item, async () => {
      const row = await this.rows.get(siteId, fileId).catch(() => item);
      const links = row.linksUnserialized;
      await this.records.addLinks(siteId, fileId, links).catch(() => undefined); // the file is there without them
      if (versionOf(row) !== versionOf(item)) return;

      const [removal] = await Promise.allSettled([this.rows.remove(item)]);
      this.rows.settleDeferred(siteId, fileId, true);
      if (isNew) this.events.notifyFileDownloaded(siteId, fileId, links);
      if (removal.status === 'rejected') throw removal.reason; // it would be first in the queue for ever
    });
  }

  private async giveUp(item: CoreFilepoolQueueEntry, error: unknown): Promise<void> {
    const { siteId, fileId, url } = item;
    const isAborted = error instanceof TransferError && error.code === TransferErrorCode.ABORTED
      && this.addresses.withoutSecrets(error.source) === url;
    await this.rows.inTurn(item, async () => {
      const { linksUnserialized: links } = await this.rows.get(siteId, fileId).catch(() => item);
      const [removal] = await Promise.allSettled([isAborted ? Promise.reject(error) : this.rows.remove(item)]);
      this.rows.settleDeferred(siteId, fileId, false, isDeviceFull(error) ? Translate.instant('core.course.insufficientavailablequota') : '');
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

/** What a request asks for, to tell whether it has changed. */
function versionOf({ path, revision, timemodified }: CoreFilepoolQueueEntry): string {
  return [path || '', revision || 0, timemodified || 0].join();
}

async function isOnDevice(path: string): Promise<boolean> {
  return CoreFile.getFile(path).then(() => true, () => false);
}

/** Lets others have their turn. Unlike a timer, it costs a long queue no time. */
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
