/*
 * Fetches a file to a local path, lets plugins treat it, and then records it for its site. Calls
 * for the same site, address and path share one transfer through a map of running promises. The
 * token is left out of the keys and the records, and is added only for the request itself.
 */
import { inject, Injectable } from '@angular/core';
import { Md5 } from 'ts-md5';
import { CoreError } from '@/core/classes/errors/error';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreFile } from '@/core/services/file';
import { explainFileError } from '@/core/services/file/explain';
import { CoreMimetypeUtils } from '@/core/services/mimetype-utils';
import { CorePluginFileDelegate } from '@/core/services/plugin-file-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreWS } from '@/core/services/ws';
import { Translate } from '@/core/singletons';
import { CoreUrl } from '@/core/singletons/url';
import { CoreFilepoolAddresses } from './addresses';
import type { CoreFilepoolFileEntry } from './database';
import { CoreFilepoolRecords } from './records';
import type { CoreFilepoolFileVersion, CoreFilepoolOnProgress } from './types';

/** Downloads single files. If a file is being downloaded already, the result of that download is answered. */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolDownloads {
  private readonly addresses = inject(CoreFilepoolAddresses);
  private readonly records = inject(CoreFilepoolRecords);
  /**
   * Holds the transfers in progress. Each promise gives the local address without an anchor, since
   * callers may ask for different anchors.
   */
  private readonly running = new Map<string, Promise<string>>();

  /**
   * The path is part of the hash, so one file can be downloaded to two places at once. Token and
   * anchor are not, so they don't cause a second transfer.
   */
  getFileDownloadId(fileUrl: string, path: string): string {
    return Md5.hashStr(`${CoreUrl.removeUrlAnchor(this.addresses.withoutSecrets(fileUrl))}###${path}`);
  }

  /**
   * The path must be the one that the download resolved. When none was given to it, that is the
   * result of getTargetPath.
   */
  isRunning(siteId: string, fileUrl: string, path: string): boolean {
    return this.running.has(`${siteId}#${this.getFileDownloadId(fileUrl, path)}`);
  }

  /**
   * Downloads a file and records it.
   *
   * @param filePath The path for the file. By default, it is found out from the address.
   * @param oldFile The existing record of the file.
   * @returns The local address of the file, with the part after "#" of the original one.
   */
  async download(
    siteId: string,
    fileUrl: string,
    version: CoreFilepoolFileVersion,
    filePath?: string,
    onProgress?: CoreFilepoolOnProgress,
    oldFile?: CoreFilepoolFileEntry,
    abort?: AbortSignal,
  ): Promise<string> {
    const fileId = this.addresses.getFileIdByUrl(fileUrl);
    // Fails before anything is transferred. The old record serves only for this check, as the new
    // one is written by file id.
    if (oldFile && oldFile.fileId !== fileId) throw new CoreError('Invalid object to update passed.');

    const url = CoreUrl.removeUrlAnchor(fileUrl);
    const anchor = CoreUrl.getUrlAnchor(fileUrl) ?? '';
    const path = filePath || (await this.getTargetPath(siteId, url, fileId));
    const key = `${siteId}#${this.getFileDownloadId(url, path)}`;
    // There must be no await between this lookup and the set below, or two callers could both find
    // nothing and write to the same path. A caller that joins a transfer gets no progress of its
    // own, and the version and abort signal of the first caller apply. The entry is removed after
    // a failure too, so a later call starts anew.
    let download = this.running.get(key);
    if (!download) {
      download = this.transfer(
        siteId,
        fileId,
        this.addresses.withoutSecrets(url),
        version,
        path,
        !filePath,
        onProgress,
        abort,
      ).finally(() => this.running.delete(key));
      this.running.set(key, download);
    }
    // Two calls for #page=2 and #page=4 of a document wait for one transfer, and each gets its own
    // anchor back.
    return (await download) + anchor;
  }

  /** The default path for the file of an address. */
  async getTargetPath(siteId: string, fileUrl: string, fileId: string): Promise<string> {
    // When the address shows no extension, the one found at an earlier download keeps the path the
    // same.
    const extension =
      CoreMimetypeUtils.guessExtensionFromUrl(fileUrl) ?? (await this.records.getFile(siteId, fileId))?.extension;
    return this.addresses.getPoolPath(siteId, fileId, extension);
  }

  private async transfer(
    siteId: string,
    fileId: string,
    url: string,
    { revision = 0, timemodified = 0, isexternalfile, repositorytype }: CoreFilepoolFileVersion,
    path: string,
    addExtension: boolean,
    onProgress?: CoreFilepoolOnProgress,
    abort?: AbortSignal,
  ): Promise<string> {
    const site = await CoreSites.getSite(siteId);
    if (!site.canDownloadFiles()) throw new CoreError(Translate.instant('core.cannotdownloadfiles'));

    const address = await site.checkAndFixPluginfileURL(url);
    const entry = await CoreWS.downloadFile(address, path, addExtension, onProgress, abort).catch((error: unknown) => {
      throw explainFileError(error);
    });
    // The record is written after the plugins have treated the file, so a failed treatment never
    // marks it as downloaded. It takes the path from the entry, not from the parameter, because
    // the download may add an extension.
    try {
      await CorePluginFileDelegate.treatDownloadedFile(url, entry, siteId, onProgress);
      await this.records.addFile(siteId, fileId, {
        downloadTime: Date.now(),
        stale: 0,
        url,
        revision,
        timemodified,
        isexternalfile: isexternalfile ? 1 : 0,
        repositorytype,
        path: entry.path,
        extension: entry.extension ?? '',
      });
    } catch (error) {
      // Without a record, the file would never be deleted.
      if (!(await this.records.getFile(siteId, fileId))) await CoreFile.removeFile(entry.path).catch(() => undefined);
      // The first error is the one reported, even if removing the file fails as well. A file that
      // already had a record stays in place.
      throw error;
    }
    // The caller doesn't wait for the event to be logged.
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.DOWNLOAD_FILE,
      fileUrl: CoreUrlUtils.unfixPluginfileURL(url, site.getURL()),
    });
    return entry.toURL();
  }
}
