/*
 * Downloads resources as a package of files, on top of the defaults and the register of running
 * downloads in the base class. Both download and prefetch lead to downloadOrPrefetch, which checks
 * the connection, joins a running download of the same activity or registers a new one. The work
 * itself loads the contents afresh, collects the files of the description and the contents, and
 * stores them under the component and module id, by which they are later measured, removed or
 * invalidated.
 */
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreFilterHelper } from '@/core/features/filter/services/filter-helper';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreCourse } from '../services/course';
import type { CoreCourseModuleData } from '../types';
import { CoreCourseModulePrefetchHandlerBase } from './module-prefetch-handler';

/** Base for resources, whose download consists of files. */
export class CoreCourseResourcePrefetchHandlerBase extends CoreCourseModulePrefetchHandlerBase {
  /**
   * The folder is the third parameter here, but the fourth in prefetch.
   */
  override async download(module: CoreCourseModuleData, courseId: number, dirPath?: string): Promise<void> {
    await this.downloadOrPrefetch(module, courseId, false, dirPath);
  }

  override async prefetch(
    module: CoreCourseModuleData,
    courseId: number = module.course,
    _single?: boolean,
    dirPath?: string,
  ): Promise<void> {
    await this.downloadOrPrefetch(module, courseId, true, dirPath);
  }

  /** If the same download is running already, its result is answered. */
  async downloadOrPrefetch(
    module: CoreCourseModuleData,
    courseId: number,
    prefetch?: boolean,
    dirPath?: string,
  ): Promise<void> {
    // Comes before the look at running downloads, so without a connection a caller is rejected
    // even if one is registered.
    if (!CoreNetwork.isOnline()) throw new CoreNetworkError();

    const siteId = CoreSites.getCurrentSiteId();
    const ongoing = this.getOngoingDownload(module.id, siteId);
    // Nothing is awaited between this look and the registration below, so two calls in a row can't
    // both start a download.
    if (ongoing) return ongoing;
    await this.addOngoingDownload(
      module.id,
      this.performDownloadOrPrefetch(siteId, module, courseId, !!prefetch, dirPath),
      siteId,
    );
  }

  override async getFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    // Has to come first, as getContentDownloadableFiles reads the contents from the module object.
    await this.loadContents(module, courseId);
    return [...(await this.getIntroFiles(module, courseId)), ...this.getContentDownloadableFiles(module)];
  }

  override async invalidateContent(...[moduleId]: [moduleId: number, courseId?: number]): Promise<void> {
    await Promise.all([
      CoreCourse.invalidateModule(moduleId),
      CoreFilepool.invalidateFilesByComponent(CoreSites.getCurrentSiteId(), this.component, moduleId),
    ]);
  }

  override async loadContents(module: CoreCourseModuleData, courseId: number, ignoreCache?: boolean): Promise<void> {
    await CoreCourse.loadModuleContents(module, courseId, undefined, false, ignoreCache);
  }

  /** @param dirPath The folder for the contents, for types whose files refer to each other by their paths. */
  protected async performDownloadOrPrefetch(
    siteId: string,
    module: CoreCourseModuleData,
    courseId: number,
    prefetch: boolean,
    dirPath?: string,
  ): Promise<void> {
    // If this fails, the download ends before any file is fetched.
    await CoreCourse.getModuleBasicInfo(module.id, { siteId });
    // Ignores the cache, so that the list of files below is the current one.
    await this.loadContents(module, courseId, true);
    // before the files, as the download counts as complete when they are there
    if (dirPath) await (await import('@/core/services/iframe-utils/content-frames')).completePackage(dirPath);

    const introFiles = await this.getIntroFiles(module, courseId, true);
    const contentFiles = this.getContentDownloadableFiles(module);
    const download = (files: CoreWSFile[]): Promise<void> =>
      CoreFilepool.downloadOrPrefetchPackage(siteId, files, prefetch, this.component, module.id, undefined, dirPath);
    // With a folder, one description file and three content files become two calls, and only the
    // three go into the folder; without one, all four form a single package. A failure of any part
    // rejects the whole download.
    await Promise.all([
      ...(dirPath
        ? [
            CoreFilepool.downloadOrPrefetchFiles(siteId, introFiles, prefetch, false, this.component, module.id),
            download(contentFiles),
          ]
        : [download([...introFiles, ...contentFiles])]),
      // the filters are stored on the device when they are read
      CoreFilterHelper.getFilters('module', module.id, { courseId }, siteId),
    ]);
  }
}
