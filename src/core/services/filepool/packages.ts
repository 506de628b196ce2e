import { inject, Injectable } from '@angular/core';
import { pathParts } from '@/device/files/paths';
import { CoreConstants } from '@/core/constants';
import { CoreFile } from '@/core/services/file';
import { CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreUtils } from '@/core/services/utils';
import { Zone } from '@/core/singletons';
import { CoreFilepoolAddresses } from './addresses';
import { CoreFilepoolPackageRecords } from './package-records';
import { CoreFilepoolQueue } from './queue';
import type { CoreFilepoolFileOptions, CoreFilepoolOnProgress, CoreFilepoolPackageProgress } from './types';
import { assertFileSystem, CoreFilepoolUrls } from './urls';

/** The files to download, and the component to which they belong. */
export interface FilesRequest {
  siteId: string;
  files: CoreWSFile[];
  /** Whether to add the files to the queue. */
  prefetch: boolean;
  ignoreStale?: boolean;
  component?: string;
  componentId?: string | number;
  /** The folder for the files. Inside it, they keep their own folders. By default, each file has its default path. */
  folder?: string;
}

/** Downloads packages. A package is everything that an item needs offline. */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolPackages {
  private readonly addresses = inject(CoreFilepoolAddresses);
  private readonly queue = inject(CoreFilepoolQueue);
  private readonly records = inject(CoreFilepoolPackageRecords);
  private readonly urls = inject(CoreFilepoolUrls);
  private readonly running = new Map<string, Promise<void>>();

  getDownloadPromise(siteId: string, component: string, componentId?: string | number): Promise<void> | undefined {
    return this.running.get(`${siteId}#${this.records.getId(component, componentId)}`);
  }

  /**
   * Downloads a package and stores its status. If it is being downloaded already, the result of that download is
   * answered.
   */
  download(
    request: FilesRequest & { component: string },
    extra?: string,
    onProgress?: (event: CoreFilepoolPackageProgress) => void,
  ): Promise<void> {
    const { siteId, component, componentId } = request;
    const key = `${siteId}#${this.records.getId(component, componentId)}`;
    let download = this.running.get(key);
    if (!download) {
      // Outside of the zone, as Angular would check all pages at each step of each file otherwise.
      download = Zone.runOutsideAngular(() => this.downloadAndStoreStatus(request, extra, onProgress)).finally(() =>
        this.running.delete(key),
      );
      this.running.set(key, download);
    }
    return download;
  }

  /** Downloads files without changing the status of a package. */
  async downloadFiles(request: FilesRequest): Promise<void> {
    await Zone.runOutsideAngular(() =>
      CoreUtils.allPromises(request.files.map((file) => this.downloadFile(request, file))),
    );
  }

  async getDirPathByUrl(siteId: string, url: string): Promise<string> {
    const file = await this.addresses.fix(siteId, url);
    return `${this.addresses.getFilepoolFolderPath(siteId)}/${this.addresses.getPackageDirNameByUrl(file.url)}`;
  }

  async getDirUrlByUrl(siteId: string, url: string): Promise<string> {
    assertFileSystem();
    return (await CoreFile.getDir(await this.getDirPathByUrl(siteId, url))).toURL();
  }

  private async downloadAndStoreStatus(
    request: FilesRequest & { component: string },
    extra?: string,
    onProgress?: (event: CoreFilepoolPackageProgress) => void,
  ): Promise<void> {
    const { siteId, component, componentId } = request;
    await this.records.storeStatus(siteId, CoreConstants.DOWNLOADING, component, componentId);
    const isStillWanted = (): Promise<boolean> => this.records.isDownloading(siteId, component, componentId);

    let loaded = 0;
    const fileProgress = (): CoreFilepoolOnProgress | undefined => {
      let previous = 0;
      return (
        onProgress &&
        ((event) => {
          if (!event.loaded) return;
          loaded += event.loaded - previous;
          previous = event.loaded;
          Zone.run(() => onProgress({ packageDownload: true, loaded, fileProgress: event }));
        })
      );
    };
    try {
      await Promise.all(request.files.map((file) => this.downloadFile(request, file, fileProgress())));
    } catch (error) {
      if (await isStillWanted()) await this.records.setPreviousStatus(siteId, component, componentId);
      throw error;
    }
    if (await isStillWanted())
      await this.records.storeStatus(siteId, CoreConstants.DOWNLOADED, component, componentId, extra);
  }

  private async downloadFile(
    request: FilesRequest,
    file: CoreWSFile,
    onProgress?: CoreFilepoolOnProgress,
  ): Promise<void> {
    const { siteId, component, componentId } = request;
    const url = CoreFileHelper.getFileUrl(file);
    const { timemodified } = file;
    const path = request.folder && pathInFolder(request.folder, file);
    const options: CoreFilepoolFileOptions = {
      isexternalfile: file.isexternalfile,
      repositorytype: file.repositorytype,
    };
    if (request.prefetch)
      await this.queue.addByUrl(siteId, url, component, componentId, timemodified, path, undefined, 0, options);
    else
      await this.urls.downloadUrl(
        siteId,
        url,
        request.ignoreStale,
        component,
        componentId,
        timemodified,
        onProgress,
        path,
        options,
      );
  }
}

/** The path for a file of a package. The site sends the names, so they must not lead out of the folder. */
function pathInFolder(folder: string, file: CoreWSFile): string {
  const name = file.filename || CoreFileHelper.getFilenameFromPath(file) || '';
  return [folder.replace(/\/$/, ''), ...pathParts(`${file.filepath ?? ''}/${name}`)].join('/');
}
