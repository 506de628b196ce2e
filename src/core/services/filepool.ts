import { inject, Injectable } from '@angular/core';
import { CoreFile } from '@/core/services/file';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreNetwork } from '@/core/services/network';
import { CoreUtils } from '@/core/services/utils';
import { ApplicationInit, makeSingletonProxy } from '@/core/singletons';
import { CoreFilepoolAddresses } from './filepool/addresses';
import { CoreFilepoolContent } from './filepool/content';
import { CoreFilepoolDownloads } from './filepool/downloads';
import { CoreFilepoolEvents } from './filepool/events';
import { CoreFilepoolPackageRecords } from './filepool/package-records';
import { CoreFilepoolPackages } from './filepool/packages';
import { CoreFilepoolQueue, DOWNLOAD_THRESHOLD, WIFI_DOWNLOAD_THRESHOLD } from './filepool/queue';
import { CoreFilepoolQueueRecords } from './filepool/queue-records';
import { CoreFilepoolRecords } from './filepool/records';
import type {
  CoreFilepoolComponentLink,
  CoreFilepoolFileEventName,
  CoreFilepoolFileOptions,
  CoreFilepoolOnProgress,
  CoreFilepoolPackageProgress,
} from './filepool/types';
import { assertFileSystem, CoreFilepoolUrls } from './filepool/urls';

export type * from './filepool/types';

/**
 * Stores files of sites on the device for times without a connection. There is one copy of each file, even if several
 * features use it. Features identify a file by the address that the site has sent, and themselves by a component and
 * its id. The work is done by the classes in `filepool/`.
 */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolProvider {
  static readonly DOWNLOAD_THRESHOLD = DOWNLOAD_THRESHOLD;
  static readonly WIFI_DOWNLOAD_THRESHOLD = WIFI_DOWNLOAD_THRESHOLD;

  private readonly addresses = inject(CoreFilepoolAddresses);
  private readonly content = inject(CoreFilepoolContent);
  private readonly downloads = inject(CoreFilepoolDownloads);
  private readonly events = inject(CoreFilepoolEvents);
  private readonly packageRecords = inject(CoreFilepoolPackageRecords);
  private readonly packages = inject(CoreFilepoolPackages);
  private readonly queue = inject(CoreFilepoolQueue);
  private readonly queueRecords = inject(CoreFilepoolQueueRecords);
  private readonly records = inject(CoreFilepoolRecords);
  private readonly urls = inject(CoreFilepoolUrls);
  private readonly runningSrcs = new Map<string, Promise<string>>();

  // Addresses, ids and paths of files.
  readonly getFileIdByUrl = this.addresses.getFileIdByUrl.bind(this.addresses);
  readonly getRevisionFromUrl = this.addresses.getRevisionFromUrl.bind(this.addresses);
  readonly removeRevisionFromUrl = this.addresses.removeRevisionFromUrl.bind(this.addresses);
  readonly getRevisionFromFileList = this.addresses.getRevisionFromFileList.bind(this.addresses);
  readonly getTimemodifiedFromFileList = this.addresses.getTimemodifiedFromFileList.bind(this.addresses);
  readonly getFilepoolFolderPath = this.addresses.getFilepoolFolderPath.bind(this.addresses);
  readonly getFileUrlByPath = this.records.getFileUrlByPath.bind(this.records);

  // Stored files, and the components that use them.
  readonly addFileToPool = this.records.addFile.bind(this.records);
  readonly hasFileInPool = this.records.getFile.bind(this.records);
  readonly fillExtensionInFile = this.records.fillExtensionInFile.bind(this.records);
  readonly fixComponentId = this.records.fixComponentId.bind(this.records);
  readonly createComponentLink = this.records.createComponentLink.bind(this.records);
  readonly addFileLink = this.records.addLink.bind(this.records);
  readonly addFileLinks = this.records.addLinks.bind(this.records);
  readonly getFileLinks = this.records.getFileLinks.bind(this.records);
  readonly getComponentFiles = this.records.getComponentFiles.bind(this.records);
  readonly componentHasFiles = this.records.componentHasFiles.bind(this.records);
  readonly getFilesByComponent = this.records.getFilesByComponent.bind(this.records);
  readonly getFilesSizeByComponent = this.records.getFilesSizeByComponent.bind(this.records);

  // Outdated copies, and deleting files.
  readonly isFileOutdated = this.records.isFileOutdated.bind(this.records);
  readonly isFileUpdateUnknown = this.records.isFileUpdateUnknown.bind(this.records);
  readonly invalidateAllFiles = this.records.invalidateAllFiles.bind(this.records);
  readonly invalidateFilesByComponent = this.records.invalidateFilesByComponent.bind(this.records);
  readonly removeFileById = this.records.removeFileById.bind(this.records);
  readonly removeFilesByComponent = this.records.removeFilesByComponent.bind(this.records);
  readonly clearFilepool = this.records.clear.bind(this.records);

  // Events about files.
  readonly getFileEventName = this.events.getFileEventName.bind(this.events);
  readonly isFileEventDownloadedOrDeleted = this.events.isFileEventDownloadedOrDeleted.bind(this.events);
  readonly notifyFileDownloading = this.events.notifyFileDownloading.bind(this.events);
  readonly notifyFileDownloaded = this.events.notifyFileDownloaded.bind(this.events);
  readonly notifyFileDownloadError = this.events.notifyFileDownloadError.bind(this.events);
  readonly notifyFileDeleted = this.events.notifyFileDeleted.bind(this.events);
  readonly notifyFileOutdated = this.events.notifyFileOutdated.bind(this.events);

  // The download queue.
  readonly initializeDatabase = this.queueRecords.initializeDatabase.bind(this.queueRecords);
  readonly hasFileInQueue = this.queueRecords.get.bind(this.queueRecords);
  readonly getQueueDeferred = this.queueRecords.getDeferred.bind(this.queueRecords);
  readonly treatQueueDeferred = this.queueRecords.settleDeferred.bind(this.queueRecords);
  readonly getQueuePromise = this.queue.getPromise.bind(this.queue);
  readonly addToQueueByUrl = this.queue.addByUrl.bind(this.queue);
  readonly addToQueueIfNeeded = this.queue.addIfNeeded.bind(this.queue);
  readonly shouldDownload = this.queue.shouldDownload.bind(this.queue);
  readonly checkQueueProcessing = this.queue.checkProcessing.bind(this.queue);
  readonly processQueue = this.queue.process.bind(this.queue);
  readonly processImportantQueueItem = this.queue.processFirst.bind(this.queue);
  readonly processQueueItem = this.queue.processItem.bind(this.queue);
  readonly downloadForPoolByUrl = this.downloads.download.bind(this.downloads);
  readonly getFileDownloadId = this.downloads.getFileDownloadId.bind(this.downloads);

  // Addresses for showing or opening a file.
  readonly getFileUrlByUrl = this.urls.getFileUrl.bind(this.urls);
  readonly downloadUrl = this.urls.downloadUrl.bind(this.urls);
  readonly downloadOrUseOldCopy = this.urls.downloadOrUseOldCopy.bind(this.urls);
  readonly getInternalUrlById = this.urls.getInternalUrlById.bind(this.urls);
  readonly getInternalUrlByPath = this.urls.getInternalUrlByPath.bind(this.urls);
  readonly getInternalUrlByUrl = this.urls.getInternalUrlByUrl.bind(this.urls);
  readonly getFileStateByUrl = this.urls.getFileState.bind(this.urls);
  readonly isFileDownloadable = this.urls.isFileDownloadable.bind(this.urls);
  readonly shouldDownloadFileBeforeOpen = this.urls.shouldDownloadFileBeforeOpen.bind(this.urls);
  readonly extractDownloadableFilesFromHtml = this.content.extractDownloadableFilesFromHtml.bind(this.content);
  readonly treatCSSCode = this.content.treatCSSCode.bind(this.content);

  // Packages.
  readonly getPackageId = this.packageRecords.getId.bind(this.packageRecords);
  readonly getPackageData = this.packageRecords.get.bind(this.packageRecords);
  readonly getPackagesData = this.packageRecords.getByIds.bind(this.packageRecords);
  readonly getPackageStatus = this.packageRecords.getStatus.bind(this.packageRecords);
  readonly getPackagePreviousStatus = this.packageRecords.getPreviousStatus.bind(this.packageRecords);
  readonly isPackageDownloading = this.packageRecords.isDownloading.bind(this.packageRecords);
  readonly storePackageStatus = this.packageRecords.storeStatus.bind(this.packageRecords);
  readonly setPackagePreviousStatus = this.packageRecords.setPreviousStatus.bind(this.packageRecords);
  readonly updatePackageDownloadTime = this.packageRecords.updateDownloadTime.bind(this.packageRecords);
  readonly clearAllPackagesStatus = this.packageRecords.clear.bind(this.packageRecords);
  readonly triggerPackageStatusChanged = this.packageRecords.triggerChanged.bind(this.packageRecords);
  readonly determinePackagesStatus = this.packageRecords.combine.bind(this.packageRecords);
  readonly getPackageDownloadPromise = this.packages.getDownloadPromise.bind(this.packages);
  readonly getPackageDirNameByUrl = this.addresses.getPackageDirNameByUrl.bind(this.addresses);
  readonly getPackageDirPathByUrl = this.packages.getDirPathByUrl.bind(this.packages);
  readonly getPackageDirUrlByUrl = this.packages.getDirUrlByUrl.bind(this.packages);

  /** Starts the download queue when the app has started. */
  initialize(): void {
    // if the app could not start, nothing is downloaded
    ApplicationInit.donePromise.then(
      () => this.checkQueueProcessing(),
      () => undefined,
    );
    CoreNetwork.onConnectShouldBeStable().subscribe(() => this.checkQueueProcessing());
  }

  /** The path of a file. With an extension, the path that a file of this type would get. */
  async getFilePath(siteId: string, fileId: string, extension?: string): Promise<string> {
    return extension === undefined
      ? this.records.getStoredPath(siteId, fileId)
      : this.addresses.getPoolPath(siteId, fileId, extension);
  }

  async getFilePathByUrl(siteId: string, fileUrl: string): Promise<string> {
    return this.records.getStoredPath(siteId, await this.getFixedFileId(siteId, fileUrl));
  }

  /** Address of the folder that has the name of a file. */
  async getDirectoryUrlByUrl(siteId: string, fileUrl: string): Promise<string> {
    assertFileSystem();
    const path = this.addresses.getPoolPath(siteId, await this.getFixedFileId(siteId, fileUrl));
    return (await CoreFile.getDir(path)).toURL();
  }

  async addFileLinkByUrl(
    siteId: string,
    fileUrl: string,
    component: string,
    componentId?: string | number,
  ): Promise<void> {
    await this.addFileLink(siteId, await this.getFixedFileId(siteId, fileUrl), component, componentId);
  }

  /** Makes a file outdated, so that it is downloaded again when it is needed. */
  async invalidateFileByUrl(siteId: string, fileUrl: string): Promise<void> {
    await this.records.invalidateFile(siteId, await this.getFixedFileId(siteId, fileUrl));
  }

  async removeFileByUrl(siteId: string, fileUrl: string): Promise<void> {
    await this.removeFileById(siteId, await this.getFixedFileId(siteId, fileUrl));
  }

  /** The name of the events about a file. */
  async getFileEventNameByUrl(siteId: string, fileUrl: string): Promise<CoreFilepoolFileEventName> {
    return this.getFileEventName(siteId, await this.getFixedFileId(siteId, fileUrl));
  }

  /** Adds a file to the queue, and waits until it is stored. The address must be the fixed one. */
  async addToQueue(
    siteId: string,
    fileId: string,
    url: string,
    priority: number,
    revision: number,
    timemodified: number,
    path?: string,
    onProgress?: CoreFilepoolOnProgress,
    options: CoreFilepoolFileOptions = {},
    link?: CoreFilepoolComponentLink,
  ): Promise<void> {
    const { isexternalfile, repositorytype } = options;
    const version = { revision, timemodified, isexternalfile, repositorytype };
    await this.queue.add(
      { siteId, fileId, url: this.addresses.withoutSecrets(url), priority, path, link, ...version },
      onProgress,
    );
  }

  async removeFromQueue(siteId: string, fileId: string): Promise<void> {
    await this.queueRecords.remove({ siteId, fileId });
  }

  getQueueOnProgress(siteId: string, fileId: string): CoreFilepoolOnProgress | undefined {
    return this.getQueueDeferred(siteId, fileId, false)?.onProgress;
  }

  /** Whether the file waits in the queue. */
  async isFileDownloadingByUrl(siteId: string, fileUrl: string): Promise<boolean> {
    const fileId = await this.getFixedFileId(siteId, fileUrl);
    return CoreUtils.promiseWorks(this.hasFileInQueue(siteId, fileId));
  }

  /** The address with which a file is opened. */
  async getUrlByUrl(
    siteId: string,
    fileUrl: string,
    component?: string,
    componentId?: string | number,
    ...more: FileUrlOptions
  ): Promise<string> {
    return this.getFileUrlByUrl(siteId, fileUrl, component, componentId, 'url', ...more);
  }

  /**
   * The address with which a file is shown in a page. Lists often need the addresses of many icons at the same time, so
   * these are looked up together.
   */
  async getSrcByUrl(
    siteId: string,
    fileUrl: string,
    component?: string,
    componentId?: string | number,
    ...more: FileUrlOptions
  ): Promise<string> {
    const key = JSON.stringify([siteId, fileUrl, component, componentId, ...more]);
    const running = this.runningSrcs.get(key);
    if (running) return running;

    const src = this.getFileUrlByUrl(siteId, fileUrl, component, componentId, 'src', ...more).finally(() =>
      this.runningSrcs.delete(key),
    );
    this.runningSrcs.set(key, src);
    return src;
  }

  async getInternalSrcById(siteId: string, fileId: string): Promise<string> {
    return this.getInternalUrlById(siteId, fileId, 'src');
  }

  extractDownloadableFilesFromHtmlAsFakeFileObjects(html: string): CoreWSFile[] {
    return this.extractDownloadableFilesFromHtml(html).map((fileurl) => ({ fileurl }));
  }

  async getPackageExtra(siteId: string, component: string, componentId?: string | number): Promise<string | undefined> {
    return (await this.getPackageData(siteId, component, componentId)).extra;
  }

  /**
   * Downloads a package of files, or adds it to the queue, and stores its status.
   *
   * @param extra Any text that is stored with the package.
   * @param folder The folder for the files. Inside it, the files keep their own folders.
   */
  downloadOrPrefetchPackage(
    siteId: string,
    files: CoreWSFile[],
    prefetch: boolean,
    component: string,
    componentId?: string | number,
    extra?: string,
    folder?: string,
    onProgress?: (event: CoreFilepoolPackageProgress) => void,
  ): Promise<void> {
    return this.packages.download({ siteId, files, prefetch, component, componentId, folder }, extra, onProgress);
  }

  downloadPackage(siteId: string, files: CoreWSFile[], component: string, ...more: PackageOptions): Promise<void> {
    return this.downloadOrPrefetchPackage(siteId, files, false, component, ...more);
  }

  prefetchPackage(siteId: string, files: CoreWSFile[], component: string, ...more: PackageOptions): Promise<void> {
    return this.downloadOrPrefetchPackage(siteId, files, true, component, ...more);
  }

  /**
   * Downloads files, or adds them to the queue. Ends when all of them are stored. Without a connection, files in the
   * queue may take days.
   */
  async downloadOrPrefetchFiles(
    siteId: string,
    files: CoreWSFile[],
    prefetch: boolean,
    ignoreStale?: boolean,
    component?: string,
    componentId?: string | number,
    folder?: string,
  ): Promise<void> {
    await this.packages.downloadFiles({ siteId, files, prefetch, ignoreStale, component, componentId, folder });
  }

  /** Adds files to the queue. Ends when all of them are stored. Without a connection, that may take days. */
  async addFilesToQueue(
    siteId: string,
    files: CoreWSFile[],
    component?: string,
    componentId?: string | number,
  ): Promise<void> {
    await this.downloadOrPrefetchFiles(siteId, files, true, false, component, componentId);
  }

  private async getFixedFileId(siteId: string, fileUrl: string): Promise<string> {
    return this.getFileIdByUrl((await this.addresses.fix(siteId, fileUrl)).url);
  }
}

type FileUrlOptions = [
  timemodified?: number,
  checkSize?: boolean,
  downloadUnknown?: boolean,
  options?: CoreFilepoolFileOptions,
  revision?: number,
];
type PackageOptions = [
  componentId?: string | number,
  extra?: string,
  folder?: string,
  onProgress?: (event: CoreFilepoolPackageProgress) => void,
];

export const CoreFilepool = makeSingletonProxy(CoreFilepoolProvider);
