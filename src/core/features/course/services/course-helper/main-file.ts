import { Injectable } from '@angular/core';
import { CoreCanceledError } from '@/core/classes/errors/canceled-error';
import { CoreError } from '@/core/classes/errors/error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreConstants } from '@/core/constants';
import { CoreFile } from '@/core/services/file';
import { CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils, type CoreUtilsOpenFileOptions } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import type { CoreCourseModuleData } from '../../types';
import { CoreCourse } from '../course';
import { CoreCourseModulePrefetchDelegate } from '../course-module-prefetch-delegate';

/** The address with which the main file of an activity opens. */
export interface CoreCourseMainFile {
  /** Its address on the device or, if it isn't downloaded, on the site. */
  path: string;
  /** Its address on the site, with the token or key that opens it. */
  fixedUrl: string;
  /** The status of the activity's download. Undefined where the app can't store files. */
  status?: string;
}

/** Added to an address to tell the site that the app shows the file. */
const EMBEDDED_MARK = '#zuvuzivoruro-embedded';

/** Opens the main file of resources. */
@Injectable({ providedIn: 'root' })
export class CoreCourseMainFileHelper {
  /**
   * Downloads an activity without asking the user. If its type has no handler for downloads, its files are downloaded.
   */
  async downloadModule(
    module: CoreCourseModuleData,
    courseId: number,
    component?: string,
    componentId?: string | number,
    files: CoreWSFile[] = module.contents ?? [],
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname);
    if (handler)
      await (handler.download ? handler.download(module, courseId) : handler.prefetch(module, courseId, true));
    else await CoreFilepool.downloadOrPrefetchFiles(siteId, files, false, false, component, componentId);
  }

  async downloadModuleAndOpenFile(
    module: CoreCourseModuleData,
    courseId: number,
    component = '',
    componentId?: string | number,
    files?: CoreWSFile[],
    siteId: string = CoreSites.getCurrentSiteId(),
    options: CoreUtilsOpenFileOptions = {},
  ): Promise<void> {
    const contents = files?.length
      ? files
      : await CoreCourse.getModuleContents(module, courseId, undefined, false, false, siteId);
    if (!contents.length) throw new CoreError(Translate.instant('core.filenotfound'));

    const [mainFile] = contents;
    const url = CoreFileHelper.getFileUrl(mainFile);
    const site = await CoreSites.getSite(siteId);
    if (!CoreFileHelper.isOpenableInApp(mainFile)) await CoreFileHelper.showConfirmOpenUnsupportedFile(false, mainFile);
    if (CoreFileHelper.shouldOpenInBrowser(mainFile)) {
      await this.openModuleFileInBrowser(url, site, module, courseId, component, componentId, contents, options);
      return;
    }

    const { path, status } = await this.downloadModuleWithMainFileIfNeeded(
      module,
      courseId,
      component,
      componentId,
      contents,
      siteId,
      options,
    );
    if (CoreUrlUtils.isLocalFileUrl(path)) {
      await CoreUtils.openFile(path, options);
      return;
    }
    if (options.abort?.aborted) throw new CoreCanceledError();
    try {
      await CoreUtils.openOnlineFile(path + EMBEDDED_MARK, options);
    } catch (error) {
      if (!CoreFile.isAvailable() || options.abort?.aborted) throw error;
      if (status === CoreConstants.DOWNLOADING) throw new CoreError(Translate.instant('core.erroropenfiledownloading'));
      if (status === CoreConstants.NOT_DOWNLOADED)
        await this.downloadModule(module, courseId, component, componentId, contents, siteId);
      await CoreUtils.openFile(await CoreFilepool.getInternalUrlByUrl(siteId, url), options);
    }
  }

  /** Opens a file that has to be shown by the site. It is also downloaded, for times without a connection. */
  async openModuleFileInBrowser(
    fileUrl: string,
    site: CoreSite,
    module: CoreCourseModuleData,
    courseId: number,
    component?: string,
    componentId?: string | number,
    files?: CoreWSFile[],
    options: CoreUtilsOpenFileOptions = {},
  ): Promise<void> {
    if (!CoreNetwork.isOnline()) {
      const path = await CoreUtils.ignoreErrors(CoreFilepool.getInternalUrlByUrl(site.getId(), fileUrl));
      if (!path) throw new CoreNetworkError();
      await CoreUtils.openFile(path, options);
      return;
    }

    const fixedUrl = await site.checkAndFixPluginfileURL(fileUrl);
    await CoreUtils.openInBrowser(
      fixedUrl
        .replace('&offline=1', '')
        .replace(/forcedownload=\d+&/, '')
        .replace(/[?&]forcedownload=\d+/, ''),
    );
    if (CoreFile.isAvailable())
      this.downloadInBackground(module, courseId, component, componentId, files, site.getId());
  }

  /** Finds the main file of an activity. Downloads it first if it can only be opened from the device. */
  async downloadModuleWithMainFileIfNeeded(
    module: CoreCourseModuleData,
    courseId: number,
    component: string,
    componentId: string | number | undefined,
    files: CoreWSFile[],
    siteId: string = CoreSites.getCurrentSiteId(),
    options: CoreUtilsOpenFileOptions = {},
  ): Promise<CoreCourseMainFile> {
    if (!files.length) throw new CoreError('File list not supplied.');

    const url = CoreFileHelper.getFileUrl(files[0]);
    const fixedUrl = await (await CoreSites.getSite(siteId)).checkAndFixPluginfileURL(url);
    if (!CoreFile.isAvailable()) return { path: fixedUrl, fixedUrl };

    const status = await CoreFilepool.getPackageStatus(siteId, component, componentId);
    if (status === CoreConstants.DOWNLOADING) return { path: fixedUrl, fixedUrl, status };
    if (status === CoreConstants.DOWNLOADED) {
      try {
        return { path: await CoreFilepool.getInternalUrlByUrl(siteId, url), fixedUrl, status };
      } catch {
        // the status was wrong, as the file isn't on the device any more
        await CoreFilepool.storePackageStatus(siteId, CoreConstants.NOT_DOWNLOADED, component, componentId);
      }
    }
    const download = (): Promise<string> =>
      this.downloadModuleWithMainFile(
        module,
        courseId,
        fixedUrl,
        files,
        status,
        component,
        componentId,
        siteId,
        options,
      );
    const hasOldCopy = status === CoreConstants.OUTDATED;
    return {
      path: await (hasOldCopy ? CoreFilepool.downloadOrUseOldCopy(siteId, url, download) : download()),
      fixedUrl,
      status,
    };
  }

  /**
   * Downloads an activity if its main file can only be opened from the device. Otherwise, the file opens on the site.
   */
  async downloadModuleWithMainFile(
    module: CoreCourseModuleData,
    courseId: number,
    fixedUrl: string,
    files: CoreWSFile[],
    status: string,
    component?: string,
    componentId?: string | number,
    siteId: string = CoreSites.getCurrentSiteId(),
    options: CoreUtilsOpenFileOptions = {},
  ): Promise<string> {
    const isOnline = CoreNetwork.isOnline();
    const [mainFile] = files;
    const url = CoreFileHelper.getFileUrl(mainFile);
    if (!isOnline && status === CoreConstants.NOT_DOWNLOADED) throw new CoreNetworkError();

    if (await CoreFilepool.shouldDownloadFileBeforeOpen(fixedUrl, mainFile.filesize ?? -1, options)) {
      await this.downloadModule(module, courseId, component, componentId, files, siteId);
      return CoreFilepool.getInternalUrlByUrl(siteId, url);
    }

    if (CoreNetwork.isWifi()) this.downloadInBackground(module, courseId, component, componentId, files, siteId);
    if (isOnline || !CoreFileHelper.isStateDownloaded(status)) return fixedUrl;
    return CoreFilepool.getUrlByUrl(siteId, url, component, componentId, mainFile.timemodified, false, false);
  }

  /** Downloads the activity for the next time. Errors are ignored, as the status shows whether it is downloaded. */
  private downloadInBackground(...download: Parameters<CoreCourseMainFileHelper['downloadModule']>): void {
    void CoreUtils.ignoreErrors(this.downloadModule(...download));
  }
}
