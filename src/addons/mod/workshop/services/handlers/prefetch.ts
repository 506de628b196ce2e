/*
 * Decides whether a workshop can be downloaded, lists its files and performs the download. The
 * reading itself is left to `WorkshopContents`, which is made anew for each listing or download
 * and gathers files while it fills the cache. A listing tolerates failed reads, whereas a download
 * fails with them. Syncing and invalidating are passed on to the services of the workshop.
 */
import { Injectable } from '@angular/core';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleSyncResult } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_WORKSHOP_PREFETCH, AddonModWorkshopPhase } from '../../constants';
import type { AddonModWorkshopReadOptions } from '../../types';
import { AddonModWorkshop } from '../workshop';
import { AddonModWorkshopSync } from '../workshop-sync';
import { WorkshopContents } from './prefetch/contents';

/** Downloads workshops: what the user has to do with them in their phase. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    // Has to follow `super()`, so that these values replace those that the base class has set.
    Object.assign(this, ADDON_MOD_WORKSHOP_PREFETCH);
  }

  override async getFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreWSFile[]> {
    const contents = new WorkshopContents(module, courseId, { siteId: CoreSites.getCurrentSiteId() });
    await CoreUtils.ignoreErrors(this.readFiles(contents, module)); // the download itself tells what is wrong
    // Files found before a failure still count. One file can turn up twice, for example when a
    // submission is reached both in the list of all and as one to assess, so only one is kept per
    // address.
    return CoreUtils.uniqueArray(contents.files, 'fileurl');
  }

  /** There is nothing to see before the first phase is over, except for those who end it. */
  override async isDownloadable(module: CoreCourseModuleData, courseId: number): Promise<boolean> {
    const options: AddonModWorkshopReadOptions = {
      cmId: module.id,
      readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
    };
    const { id, phase } = await AddonModWorkshop.getWorkshop(courseId, module.id, options);
    // Asked second because it needs the id of the workshop, while only that of the module is known
    // at first.
    const { canswitchphase } = await AddonModWorkshop.getWorkshopAccessInformation(id, options);
    return !!canswitchphase || phase > AddonModWorkshopPhase.PHASE_SETUP;
  }

  override invalidateContent(moduleId: number, courseId: number): Promise<void> {
    return AddonModWorkshop.invalidateContent(moduleId, courseId);
  }

  async sync(module: CoreCourseModuleData, _courseId: number, siteId?: string): Promise<CoreCourseModuleSyncResult> {
    // A module without an instance is passed on as 0.
    return AddonModWorkshopSync.syncWorkshop(module.instance ?? 0, siteId);
  }

  override async prefetch(module: CoreCourseModuleData, courseId: number): Promise<void> {
    await this.prefetchPackage(module, courseId, (siteId) => this.prefetchWorkshop(module, courseId, siteId));
  }

  private async prefetchWorkshop(module: CoreCourseModuleData, courseId: number, siteId: string): Promise<void> {
    // Reads from the network only, so that a new download doesn't just repeat what an earlier one
    // left in the cache.
    const contents = new WorkshopContents(module, courseId, {
      readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
      siteId,
    });
    // Has to end before the steps below: they use the files, the workshop and the rights that it
    // finds. `readRest` adds no more files, so the list is complete when it is queued.
    await this.readFiles(contents, module);
    await Promise.all([
      CoreFilepool.addFilesToQueue(siteId, contents.files, this.component, module.id),
      contents.readRest(),
      CoreCourse.getModuleBasicInfoByInstance(contents.workshop!.id, 'workshop', { siteId }),
      CoreCourse.getModuleBasicGradeInfo(module.id, siteId),
      // the record of the course is only needed for some texts of the app
      CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', courseId, siteId)),
    ]);
  }

  /**
   * Passed as a function because the workshop, from which the files of the description are taken,
   * is only known once `contents` has read it.
   */
  private readFiles(contents: WorkshopContents, module: CoreCourseModuleData): Promise<void> {
    return contents.readFiles((workshop) => this.getIntroFilesFromInstance(module, workshop));
  }
}

export const AddonModWorkshopPrefetchHandler = makeSingletonProxy(AddonModWorkshopPrefetchHandlerService);
