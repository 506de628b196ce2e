import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import type { CoreFileSizeSum } from '@/core/services/dom-utils/download-size';
import { CoreFile, CoreFileProvider } from '@/core/services/file';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { completePackage } from '@/core/services/iframe-utils/content-frames';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { ADDON_MOD_SCORM_PREFETCH } from '../../constants';
import type { AddonModScormReadOptions, AddonModScormRecord, AddonModScormSyncResult } from '../../types';
import { AddonModScorm } from '../scorm';
import { AddonModScormSync } from '../scorm-sync';

/** How far a transfer or an extraction is, in bytes. */
export interface AddonModScormProgress {
  loaded?: number;
  total?: number;
}

/** What a download tells while it goes on: which step begins, or how far it is. */
export interface AddonModScormDownloadEvent {
  /** Key of the text for the step. */
  message?: string;
  /** Whether the package is on its way; else it is being extracted. */
  downloading?: boolean;
  progress?: AddonModScormProgress;
}

export type AddonModScormOnDownload = (event: AddonModScormDownloadEvent) => void;

/** The error when there is no folder to remove. */
const NOT_FOUND = 1;

/** Makes packages available offline: the package itself, extracted, and what the site says of its attempts. */
@Injectable({ providedIn: 'root' })
export class AddonModScormPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    Object.assign(this, ADDON_MOD_SCORM_PREFETCH);
  }

  /** Fetches the package at once. */
  override async download(
    module: CoreCourseModuleData,
    courseId: number,
    _dirPath?: string,
    onProgress?: AddonModScormOnDownload,
  ): Promise<void> {
    await this.prefetchPackage(module, courseId, (siteId) =>
      this.downloadOrPrefetchScorm(module, courseId, false, siteId, onProgress),
    );
  }

  /** Leaves the package to the queue. */
  override async prefetch(
    module: CoreCourseModuleData,
    courseId: number = module.course,
    _single?: boolean,
    _dirPath?: string,
    onProgress?: AddonModScormOnDownload,
  ): Promise<void> {
    await this.prefetchPackage(module, courseId, (siteId) =>
      this.downloadOrPrefetchScorm(module, courseId, true, siteId, onProgress),
    );
  }

  override async getDownloadSize(module: CoreCourseModuleData, courseId: number): Promise<CoreFileSizeSum> {
    const scorm = await this.getScorm(module, courseId);
    if (AddonModScorm.isScormUnsupported(scorm)) return { size: -1, total: false };
    return { size: await AddonModScorm.calculateScormSize(scorm), total: true };
  }

  override async getDownloadedSize(module: CoreCourseModuleData, courseId: number = module.course): Promise<number> {
    const { moduleurl = '' } = await this.getScorm(module, courseId);
    return CoreFile.getDirectorySize(await AddonModScorm.getScormFolder(moduleurl));
  }

  override async getFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    // if this fails, the download tells the user why
    const scorm = await this.getScorm(module, courseId).catch(() => undefined);
    return scorm ? AddonModScorm.getScormFileList(scorm) : [];
  }

  override invalidateContent(moduleId: number, courseId: number): Promise<void> {
    return AddonModScorm.invalidateContent(moduleId, courseId);
  }

  override async invalidateModule(module: CoreCourseModuleData, courseId: number = module.course): Promise<void> {
    await AddonModScorm.invalidateScormData(courseId);
  }

  override async isDownloadable(module: CoreCourseModuleData, courseId: number): Promise<boolean> {
    const scorm = await this.getScorm(module, courseId);
    return !scorm.warningMessage && !AddonModScorm.isScormUnsupported(scorm);
  }

  override async removeFiles(module: CoreCourseModuleData, courseId: number = module.course): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    const { moduleurl = '' } = await this.getScorm(module, courseId, siteId);
    await Promise.all([
      CoreFile.removeDir(await AddonModScorm.getScormFolder(moduleurl, siteId)).catch((error?: { code?: number }) => {
        if (!error || (error.code !== NOT_FOUND && CorePlatform.isMobile())) throw error;
      }),
      CoreFilepool.removeFilesByComponent(siteId, this.component, module.id),
    ]);
  }

  async sync(module: CoreCourseModuleData, courseId: number, siteId?: string): Promise<AddonModScormSyncResult> {
    return AddonModScormSync.syncScorm(await this.getScorm(module, courseId, siteId), siteId);
  }

  /** The package's record, with the address after which its folder is named. */
  protected async getScorm(
    module: CoreCourseModuleData,
    courseId: number,
    siteId?: string,
  ): Promise<AddonModScormRecord> {
    const { url: moduleUrl } = module.url
      ? module
      : await CoreCourse.getModule(module.id, module.course, undefined, true, false, siteId);
    return AddonModScorm.getScorm(courseId, module.id, { moduleUrl, siteId });
  }

  /** Answers the hash of the package, by which the next download knows whether it is another one. */
  protected async downloadOrPrefetchScorm(
    module: CoreCourseModuleData,
    courseId: number,
    prefetch: boolean,
    siteId: string,
    onProgress?: AddonModScormOnDownload,
  ): Promise<string> {
    const scorm = await this.getScorm(module, courseId, siteId);
    const introFiles = this.getIntroFilesFromInstance(module, scorm);
    const options = { cmId: module.id, siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    // if one of them fails, the others end first: the next try has the same files
    await CoreUtils.allPromises([
      this.downloadOrPrefetchMainFileIfNeeded(scorm, prefetch, siteId, onProgress),
      completePackage(await AddonModScorm.getScormFolder(scorm.moduleurl ?? '', siteId)),
      // without its parts, the package does not open
      AddonModScorm.getScos(scorm.id, options),
      CoreUtils.ignoreErrors(this.fetchWSData(scorm, options)),
      CoreUtils.ignoreErrors(
        CoreFilepool.downloadOrPrefetchFiles(siteId, introFiles, prefetch, false, this.component, module.id),
      ),
    ]);
    return scorm.sha1hash ?? '';
  }

  protected async downloadOrPrefetchMainFileIfNeeded(
    scorm: AddonModScormRecord,
    prefetch: boolean,
    siteId: string,
    onProgress?: AddonModScormOnDownload,
  ): Promise<void> {
    const reason = AddonModScorm.isScormUnsupported(scorm);
    if (reason) throw new CoreError(Translate.instant(reason));
    if (await AddonModScorm.shouldDownloadMainFile(scorm, undefined, siteId))
      await this.downloadOrPrefetchMainFile(scorm, prefetch, siteId, onProgress);
  }

  protected async downloadOrPrefetchMainFile(
    scorm: AddonModScormRecord,
    prefetch: boolean,
    siteId: string,
    onProgress?: AddonModScormOnDownload,
  ): Promise<void> {
    const { moduleurl = '', coursemodule: cmId } = scorm;
    const { component } = this;
    const url = AddonModScorm.getPackageUrl(scorm);
    const folder = await AddonModScorm.getScormFolder(moduleurl, siteId);
    const tell = this.downloadProgress.bind(this, true, onProgress);
    onProgress?.({ message: 'core.downloading' });
    if (prefetch) await CoreFilepool.addToQueueByUrl(siteId, url, component, cmId, undefined, undefined, tell);
    else await CoreFilepool.downloadUrl(siteId, url, false, component, cmId, undefined, tell);

    try {
      const path = await CoreFilepool.getFilePathByUrl(siteId, url);
      onProgress?.({ message: 'core.unzipping' });
      // whoever plays an earlier version goes on until the new one is complete
      const unpacked = `${CoreFileProvider.TMPFOLDER}/${folder}`;
      await CoreFile.unzipFile(path, unpacked, this.downloadProgress.bind(this, false, onProgress));
      await CoreFile.replaceDir(unpacked, folder);
    } finally {
      // the file is not needed any more. A broken one must not be found by the next download.
      await CoreUtils.ignoreErrors(CoreFilepool.removeFileByUrl(siteId, url));
    }
  }

  protected downloadProgress(
    downloading: boolean,
    onProgress?: AddonModScormOnDownload,
    progress?: AddonModScormProgress,
  ): void {
    if (progress?.loaded) onProgress?.({ downloading, progress });
  }

  /** Has the answers of the site stored that the package needs. */
  protected async fetchWSData(scorm: AddonModScormRecord, options: AddonModScormReadOptions): Promise<void> {
    await Promise.all([this.fetchAttempts(scorm, options), AddonModScorm.getAccessInformation(scorm.id, options)]);
  }

  /** Reads the data of all attempts, or what a first one would start with. */
  protected async fetchAttempts({ id }: AddonModScormRecord, options: AddonModScormReadOptions): Promise<void> {
    const count = await AddonModScorm.getAttemptCountOnline(id, options).catch(() => 0);
    if (count <= 0) {
      await AddonModScorm.getScormUserDataOnline(id, 0, options);
      return;
    }
    await Promise.all(
      Array.from({ length: count }, async (_, index) => {
        const reading = AddonModScorm.getScormUserDataOnline(id, index + 1, options);
        // only the last attempt is needed to go on, so errors of the others are ignored
        await (index + 1 === count ? reading : CoreUtils.ignoreErrors(reading));
      }),
    );
  }
}

export const AddonModScormPrefetchHandler = makeSingletonProxy(AddonModScormPrefetchHandlerService);
