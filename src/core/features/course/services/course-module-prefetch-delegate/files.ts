/*
 * Measures activities before and after their download, and removes what was downloaded. The size
 * methods look up the handler of the activity's type, answer early when nothing can be downloaded,
 * and prefer a value from the shared cache. A new result is stored with the site id read before
 * the first wait, so the cache drops it if the account has changed meanwhile. Where a handler has
 * no method of its own for measuring or deleting, the work is done file by file from the
 * activity's list of files. A removal ends by updating both the cached size and the stored status.
 */
import { CoreConstants } from '@/core/constants';
import type { CoreFileSizeSum } from '@/core/services/dom-utils/download-size';
import { CoreFile } from '@/core/services/file';
import { CoreFileHelper, type CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreCourseModuleData } from '../../types';
import type {
  CoreCourseModulePrefetchDelegateService,
  CoreCourseModulePrefetchHandler,
} from '../course-module-prefetch-delegate';
import type { CoreCourseStatusCache } from './status-cache';
import type { CoreCourseModuleStatuses } from './statuses';

/** Finds the files of activities and their sizes, and deletes them. */
export class CoreCourseModuleFiles {
  constructor(
    private readonly delegate: CoreCourseModulePrefetchDelegateService,
    private readonly cache: CoreCourseStatusCache,
    private readonly statuses: CoreCourseModuleStatuses,
  ) {}

  /** The size of a download of all these activities. */
  async getDownloadSize(modules: CoreCourseModuleData[], courseId: number): Promise<CoreFileSizeSum> {
    // Activities that are already downloaded or still downloading add nothing to the sum.
    const { notdownloaded, outdated } = await this.statuses.getModulesStatus(modules, courseId);
    const sizes = await Promise.all(
      [...notdownloaded, ...outdated].map((module) => this.getModuleDownloadSize(module, courseId)),
    );
    // One incomplete size makes the whole sum incomplete: 100 with total true and 50 with total
    // false give 150 with total false. An empty list gives 0 with total true.
    return { size: sizes.reduce((sum, { size }) => sum + size, 0), total: sizes.every(({ total }) => total) };
  }

  /** @param single Whether the user downloads only this activity. */
  async getModuleDownloadSize(
    module: CoreCourseModuleData,
    courseId: number,
    single?: boolean,
  ): Promise<CoreFileSizeSum> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    const siteId = CoreSites.getCurrentSiteId();
    // Without a handler the size is unknown, so total is false. An activity that can't be
    // downloaded has a definite size of 0, so there total is true.
    if (!handler) return { size: 0, total: false };
    if (!(await this.statuses.isModuleDownloadable(module, courseId))) return { size: 0, total: true };

    const known = this.cache.get(handler.component, module.id, 'downloadSize');
    if (known) return known;
    try {
      const size = await handler.getDownloadSize(module, courseId, single);
      this.cache.set(siteId, handler.component, module.id, 'downloadSize', size);
      return size;
    } catch (error) {
      // An invalidated size is still better than none. The error only reaches the caller if no
      // size was ever kept.
      const old = this.cache.get(handler.component, module.id, 'downloadSize', true);
      if (!old) throw error;
      return old;
    }
  }

  /** The size of the activity's downloaded files, in bytes. */
  async getModuleDownloadedSize(module: CoreCourseModuleData, courseId: number): Promise<number> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    const siteId = CoreSites.getCurrentSiteId();
    if (!handler || !(await this.statuses.isModuleDownloadable(module, courseId))) return 0;

    const known = this.cache.get(handler.component, module.id, 'downloadedSize');
    // Compared with undefined because 0 is a valid size that needn't be measured again.
    if (known !== undefined) return known;
    try {
      const size = await (handler.getDownloadedSize?.(module, courseId) ?? this.measureFiles(module, courseId, siteId));
      this.cache.set(siteId, handler.component, module.id, 'downloadedSize', size);
      return size;
    } catch {
      // Unlike the download size, a failure here never rejects: the answer is the outdated value,
      // or 0.
      return this.cache.get(handler.component, module.id, 'downloadedSize', true) ?? 0;
    }
  }

  /** The size of everything that is stored for an activity, in bytes: its files, and the answers of the site. */
  async getModuleStoredSize(module: CoreCourseModuleData, courseId: number): Promise<number> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    const site = CoreSites.getCurrentSite();
    const [files, answers] = await Promise.all([
      this.getModuleDownloadedSize(module, courseId),
      handler && site ? site.getComponentCacheSize(handler.component, module.id) : 0,
    ]);
    // The fallback applies to the whole sum, so a sum that is NaN becomes 0.
    return files + answers || 0;
  }

  async getModuleFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    if (handler?.getFiles) return handler.getFiles(module, courseId);

    // The contents are read from the same module object afterwards, so loading has to finish
    // first.
    await handler?.loadContents?.(module, courseId);
    return module.contents ?? [];
  }

  async removeModuleFiles(module: CoreCourseModuleData, courseId: number): Promise<void> {
    const handler = this.delegate.getPrefetchHandlerFor(module.modname);
    const siteId = CoreSites.getCurrentSiteId();
    if (handler?.removeFiles) {
      try {
        await handler.removeFiles(module, courseId);
      } catch (error) {
        // Some handlers have to ask the site first, which may fail. When everything is deleted, that doesn't matter for
        // activities that were never downloaded.
        if (
          (await CoreFilepool.getPackageStatus(siteId, handler.component, module.id)) !== CoreConstants.NOT_DOWNLOADED
        )
          throw error;
      }
    } else {
      await this.removeEachFile(module, courseId, siteId);
    }

    // Not reached if the removal has thrown, so the activity then keeps its status. Without a
    // handler there is no component under which a status could be stored.
    if (handler) await this.markAsRemoved(handler, module, courseId, siteId);
  }

  private async removeEachFile(module: CoreCourseModuleData, courseId: number, siteId: string): Promise<void> {
    // Only failed deletions are ignored. If the list itself can't be read, the whole removal
    // rejects.
    const files = await this.getModuleFiles(module, courseId);
    // files that are not on the device cause errors, which are ignored
    await CoreUtils.allPromisesIgnoringErrors(
      files.map((file) => CoreFilepool.removeFileByUrl(siteId, CoreFileHelper.getFileUrl(file))),
    );
  }

  private async markAsRemoved(
    handler: CoreCourseModulePrefetchHandler,
    module: CoreCourseModuleData,
    courseId: number,
    siteId: string,
  ): Promise<void> {
    this.cache.set(siteId, handler.component, module.id, 'downloadedSize', 0);
    const { component } = handler;
    const { NOT_DOWNLOADED } = CoreConstants;
    // An activity may have been hidden after its download. If it becomes visible again later, it must not count as
    // downloaded.
    const isRecorded = (await CoreFilepool.getPackageStatus(siteId, component, module.id)) !== NOT_DOWNLOADED;
    // An activity with no recorded download that can't be downloaded either gets no status record.
    if (!isRecorded && !(await this.statuses.isModuleDownloadable(module, courseId))) return;
    await CoreFilepool.storePackageStatus(siteId, NOT_DOWNLOADED, component, module.id);
  }

  /**
   * Adds up what is on the device now. With one file of 300 bytes on disk, one being downloaded
   * with a filesize of 200 and one missing, the result is 500.
   */
  private async measureFiles(module: CoreCourseModuleData, courseId: number, siteId: string): Promise<number> {
    const files = await this.getModuleFiles(module, courseId);
    const sizes = await Promise.all(
      files.map(async (file) => {
        const url = CoreFileHelper.getFileUrl(file);
        try {
          return await CoreFile.getFileSize(await CoreFilepool.getFilePathByUrl(siteId, url));
        } catch {
          // Reached when the path or the size can't be read. A file still being downloaded counts
          // with its announced size, any other with 0.
          return (await CoreFilepool.isFileDownloadingByUrl(siteId, url)) ? (file.filesize ?? 0) : 0;
        }
      }),
    );
    return sizes.reduce((sum, size) => sum + size, 0);
  }
}
