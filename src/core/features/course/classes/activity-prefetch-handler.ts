import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreConstants } from '@/core/constants';
import { CoreFilterHelper } from '@/core/features/filter/services/filter-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreCourse } from '../services/course';
import type { CoreCourseModuleData } from '../types';
import { CoreCourseModulePrefetchHandlerBase } from './module-prefetch-handler';

/**
 * Reads all data that an activity needs offline. If it answers a text, that is stored with the download, for later use
 * by the handler.
 */
export type CoreCoursePrefetchFunction = (siteId: string) => Promise<unknown>;

/** Base for activities whose download consists of stored answers of the site, and not only of files. */
export class CoreCourseActivityPrefetchHandlerBase extends CoreCourseModulePrefetchHandlerBase {
  override async download(module: CoreCourseModuleData, courseId: number, dirPath?: string): Promise<void> {
    await this.prefetch(module, courseId, false, dirPath);
  }

  /** Runs a download and stores its status. If the same download is running already, its result is answered. */
  async prefetchPackage(
    module: CoreCourseModuleData,
    courseId: number,
    downloadFunction: CoreCoursePrefetchFunction,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    if (!CoreNetwork.isOnline()) throw new CoreNetworkError();

    const ongoing = this.getOngoingDownload(module.id, siteId);
    if (ongoing) return ongoing;
    await this.addOngoingDownload(
      module.id,
      this.changeStatusAndPrefetch(module, courseId, downloadFunction, siteId),
      siteId,
    );
  }

  async setDownloaded(id: number, siteId: string = CoreSites.getCurrentSiteId(), extra = ''): Promise<void> {
    await CoreFilepool.storePackageStatus(siteId, CoreConstants.DOWNLOADED, this.component, id, extra);
  }

  async setDownloading(id: number, siteId: string = CoreSites.getCurrentSiteId()): Promise<void> {
    await CoreFilepool.storePackageStatus(siteId, CoreConstants.DOWNLOADING, this.component, id);
  }

  async setPreviousStatus(id: number, siteId: string = CoreSites.getCurrentSiteId()): Promise<void> {
    await CoreFilepool.setPackagePreviousStatus(siteId, this.component, id);
  }

  protected async changeStatusAndPrefetch(
    module: CoreCourseModuleData,
    courseId: number,
    downloadFunction: CoreCoursePrefetchFunction,
    siteId: string,
  ): Promise<void> {
    await this.setDownloading(module.id, siteId);
    const isStillWanted = (): Promise<boolean> => CoreFilepool.isPackageDownloading(siteId, this.component, module.id);
    try {
      await Promise.all([
        // these answers are stored on the device when they are read
        CoreCourse.getModuleBasicInfo(module.id, { siteId }),
        CoreCourse.getModule(module.id, courseId, undefined, false, true, siteId),
        CoreFilterHelper.getFilters('module', module.id, { courseId }, siteId),
      ]);
      const extra = await downloadFunction(siteId);
      if (await isStillWanted()) await this.setDownloaded(module.id, siteId, typeof extra === 'string' ? extra : '');
    } catch (error) {
      // If this fails as well, the user should see the first error.
      if (await isStillWanted()) await CoreUtils.ignoreErrors(this.setPreviousStatus(module.id, siteId));
      throw error;
    }
  }
}
