import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import { CoreFile } from '@/core/services/file';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils, type CoreUtilsOpenFileOptions } from '@/core/services/utils';
import { CoreUrl } from '@/core/singletons/url';
import { CoreFilepoolAddresses } from './addresses';
import { CoreFilepoolDownloads } from './downloads';
import { CoreFilepoolEvents } from './events';
import { CoreFilepoolQueue, DOWNLOAD_THRESHOLD } from './queue';
import { CoreFilepoolQueueRecords } from './queue-records';
import { CoreFilepoolRecords } from './records';
import type { CoreFilepoolFileOptions, CoreFilepoolOnProgress, CoreFilepoolUrlForm } from './types';

/** Finds the address for a file of a site: that of the downloaded copy, or the online one. */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolUrls {
  private readonly addresses = inject(CoreFilepoolAddresses);
  private readonly downloads = inject(CoreFilepoolDownloads);
  private readonly events = inject(CoreFilepoolEvents);
  private readonly queue = inject(CoreFilepoolQueue);
  private readonly queueRecords = inject(CoreFilepoolQueueRecords);
  private readonly records = inject(CoreFilepoolRecords);

  /** The address with which a file can be shown at once. If necessary, it is downloaded in the background. */
  async getFileUrl(
    siteId: string,
    fileUrl: string,
    component?: string,
    componentId?: string | number,
    form: CoreFilepoolUrlForm = 'url',
    timemodified = 0,
    checkSize = true,
    downloadUnknown = false,
    options: CoreFilepoolFileOptions = {},
    revision?: number,
  ): Promise<string> {
    const file = await this.addresses.fix(siteId, fileUrl, timemodified);
    const version = revision ?? this.addresses.getRevisionFromUrl(file.url);
    const fileId = this.addresses.getFileIdByUrl(file.url);
    const fetchLater = (): void =>
      void this.queue
        .addIfNeeded(
          siteId,
          file.url,
          component,
          componentId,
          file.timemodified,
          checkSize,
          downloadUnknown,
          options,
          version,
        )
        .catch(() => undefined); // if this fails, the page still has the online address

    const stored = await this.records.getFile(siteId, fileId);
    if (!stored || (CoreNetwork.isOnline() && this.records.isFileOutdated(stored, version, file.timemodified))) {
      fetchLater();
      return file.url;
    }
    try {
      return (await this.getInternalUrlById(siteId, fileId, form)) + (CoreUrl.getUrlAnchor(file.url) ?? '');
    } catch {
      // The file was deleted without its record. The record has to be deleted before the new download begins.
      void this.records
        .removeFileById(siteId, fileId)
        .catch(() => undefined)
        .then(fetchLater);
      return file.url;
    }
  }

  /** Downloads a file, unless there is an up-to-date copy. Answers its local address. */
  async downloadUrl(
    siteId: string,
    fileUrl: string,
    ignoreStale = false,
    component?: string,
    componentId?: string | number,
    timemodified = 0,
    onProgress?: CoreFilepoolOnProgress,
    path?: string,
    options: CoreFilepoolFileOptions = {},
    revision?: number,
  ): Promise<string> {
    assertFileSystem();
    const file = await this.addresses.fix(siteId, fileUrl, timemodified);
    const version = {
      ...options,
      revision: revision ?? this.addresses.getRevisionFromUrl(file.url),
      timemodified: file.timemodified,
    };
    const fileId = this.addresses.getFileIdByUrl(file.url);
    const link = this.records.createComponentLink(component, componentId);
    const links = link ? [link] : [];
    // the file is stored, even if it isn't known which components use it
    const addLinks = (): void => void this.records.addLinks(siteId, fileId, links).catch(() => undefined);

    const stored = await this.records.getFile(siteId, fileId);
    if (
      stored &&
      (ignoreStale ||
        !CoreNetwork.isOnline() ||
        !this.records.isFileOutdated(stored, version.revision, version.timemodified))
    ) {
      const url = await (path ? this.getInternalUrlByPath(path) : this.getInternalUrlById(siteId, fileId)).catch(
        () => undefined,
      );
      if (url) {
        addLinks();
        return url + (CoreUrl.getUrlAnchor(file.url) ?? '');
      }
    }

    this.events.notifyFileDownloading(siteId, fileId, links);
    try {
      const url = await this.downloads.download(siteId, file.url, version, path, onProgress, stored);
      addLinks();
      this.events.notifyFileDownloaded(siteId, fileId, links);
      return url;
    } catch (error) {
      this.events.notifyFileDownloadError(siteId, fileId, links);
      throw error;
    }
  }

  /**
   * The address of the new copy. If the download fails, the address of the old copy: on a bad line, that is better than
   * nothing.
   */
  async downloadOrUseOldCopy(siteId: string, fileUrl: string, download: () => Promise<string>): Promise<string> {
    try {
      return await download();
    } catch (error) {
      const oldCopy = await this.getInternalUrlByUrl(siteId, fileUrl).catch(() => undefined);
      if (!oldCopy) throw error;
      return oldCopy;
    }
  }

  async getInternalUrlById(siteId: string, fileId: string, form: CoreFilepoolUrlForm = 'url'): Promise<string> {
    assertFileSystem();
    const url = await this.getInternalUrlByPath(await this.records.getStoredPath(siteId, fileId));
    if (form !== 'src') return url;
    // As long as the app runs, browsers show the picture that they have loaded first from an address. So a new copy
    // needs a new address.
    return `${CoreFile.convertFileSrc(url)}?v=${(await this.records.getFile(siteId, fileId))?.downloadTime}`;
  }

  async getInternalUrlByPath(path: string): Promise<string> {
    assertFileSystem();
    return (await CoreFile.getFile(path)).toURL();
  }

  async getInternalUrlByUrl(siteId: string, fileUrl: string): Promise<string> {
    assertFileSystem();
    const { url } = await this.addresses.fix(siteId, fileUrl);
    return this.getInternalUrlById(siteId, this.addresses.getFileIdByUrl(url));
  }

  /** The download status of a file, as one of the values in `CoreConstants`. */
  async getFileState(
    siteId: string,
    fileUrl: string,
    timemodified = 0,
    path?: string,
    revision?: number,
  ): Promise<string> {
    const file = await this.addresses.fix(siteId, fileUrl, timemodified).catch(() => undefined);
    if (!file) return CoreConstants.NOT_DOWNLOADABLE;

    const url = CoreUrl.removeUrlAnchor(file.url);
    const fileId = this.addresses.getFileIdByUrl(url);
    if (await CoreUtils.promiseWorks(this.queueRecords.get(siteId, fileId))) return CoreConstants.DOWNLOADING;
    const target = path || (await this.downloads.getTargetPath(siteId, url, fileId));
    if (this.downloads.isRunning(siteId, url, target)) return CoreConstants.DOWNLOADING;

    const stored = await this.records.getFile(siteId, fileId);
    if (!stored) return CoreConstants.NOT_DOWNLOADED;
    const version = revision ?? this.addresses.getRevisionFromUrl(url);
    return this.records.isFileOutdated(stored, version, file.timemodified)
      ? CoreConstants.OUTDATED
      : CoreConstants.DOWNLOADED;
  }

  async isFileDownloadable(
    siteId: string,
    fileUrl: string,
    timemodified = 0,
    path?: string,
    revision?: number,
  ): Promise<boolean> {
    return (await this.getFileState(siteId, fileUrl, timemodified, path, revision)) !== CoreConstants.NOT_DOWNLOADABLE;
  }

  async shouldDownloadFileBeforeOpen(
    url: string,
    size: number,
    options: CoreUtilsOpenFileOptions = {},
  ): Promise<boolean> {
    if ((size >= 0 && size <= DOWNLOAD_THRESHOLD) || CoreUtils.shouldOpenWithDialog(options)) return true;
    const type = await CoreUtils.ignoreErrors(CoreUtils.getMimeTypeFromUrl(url));
    return !type || !CoreMimetypeUtils.isStreamedMimetype(type);
  }
}

export function assertFileSystem(): void {
  if (!CoreFile.isAvailable()) throw new CoreError('File system cannot be used.');
}
