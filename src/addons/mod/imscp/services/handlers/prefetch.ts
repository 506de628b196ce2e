/*
 * Connects the download of course modules to the provider for content packages. A download stores
 * the files in the folder of the package and refreshes its record. The view page later looks in
 * that same folder, since both derive it from the site id and the module's address; a change to
 * one side has to be made on the other.
 */
import { Injectable } from '@angular/core';
import { CoreCourseResourcePrefetchHandlerBase } from '@/core/features/course/classes/resource-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleContentFile, CoreCourseModuleData } from '@/core/features/course/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_IMSCP_PREFETCH } from '../../constants';
import { AddonModImscp } from '../imscp';

/** Makes content packages available offline. */
@Injectable({ providedIn: 'root' })
export class AddonModImscpPrefetchHandlerService extends CoreCourseResourcePrefetchHandlerBase {
  constructor() {
    super();
    // Runs after the base class has set its fields, so these settings replace its defaults.
    Object.assign(this, ADDON_MOD_IMSCP_PREFETCH);
  }

  override isEnabled(): Promise<boolean> {
    return AddonModImscp.isPluginEnabled();
  }

  /** The pages refer to each other, so they get a folder of their own. */
  override async downloadOrPrefetch(module: CoreCourseModuleData, courseId: number, prefetch?: boolean): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    const folder = await CoreFilepool.getPackageDirPathByUrl(siteId, module.url ?? '');
    // The record is read from the network, so it is renewed along with the files. If either part
    // fails the whole call fails, though the other part isn't stopped.
    await Promise.all([
      super.downloadOrPrefetch(module, courseId, prefetch, folder),
      AddonModImscp.getImscp(courseId, module.id, { readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK, siteId }),
    ]);
  }

  override isFileDownloadable(file: CoreCourseModuleContentFile): boolean {
    return AddonModImscp.isFileDownloadable(file);
  }

  /**
   * A record that can't be had doesn't make this fail: the base class then gets undefined and has
   * the module to go by.
   */
  override async getIntroFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    return this.getIntroFilesFromInstance(
      module,
      await CoreUtils.ignoreErrors(AddonModImscp.getImscp(courseId, module.id)),
    );
  }

  override invalidateContent(moduleId: number, courseId: number): Promise<void> {
    return AddonModImscp.invalidateContent(moduleId, courseId);
  }

  /**
   * Covers the record and the course module but not the stored files, which invalidateContent
   * includes.
   */
  override async invalidateModule(module: CoreCourseModuleData, courseId: number = module.course): Promise<void> {
    await CoreUtils.allPromises([AddonModImscp.invalidateImscpData(courseId), CoreCourse.invalidateModule(module.id)]);
  }
}

export const AddonModImscpPrefetchHandler = makeSingletonProxy(AddonModImscpPrefetchHandlerService);
