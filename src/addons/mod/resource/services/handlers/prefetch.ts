/*
 * Downloads file resources for offline use and decides whether that is possible. The base class
 * fetches the files; this class chooses the folder, reads the resource's record along with them,
 * and passes invalidation on to `AddonModResource`. The folder must be the one in which
 * `getIframeSrc` of the helper looks later, so both derive it from the site id and the module's
 * `url`.
 */
import { Injectable } from '@angular/core';
import { CoreCourseResourcePrefetchHandlerBase } from '@/core/features/course/classes/resource-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_RESOURCE_PREFETCH } from '../../constants';
import { AddonModResource } from '../resource';
import { AddonModResourceHelper } from '../resource-helper';
import { determineStatus } from './determine-status';

/** Makes file resources available offline. */
@Injectable({ providedIn: 'root' })
export class AddonModResourcePrefetchHandlerService extends CoreCourseResourcePrefetchHandlerBase {
  readonly determineStatus = determineStatus;

  constructor() {
    super();
    // Runs after the base constructor, so these shared values replace any of the same name that it
    // has set. The lazy registration in `resource.module.ts` spreads the same object.
    Object.assign(this, ADDON_MOD_RESOURCE_PREFETCH);
  }

  override isEnabled(): Promise<boolean> {
    return AddonModResource.isPluginEnabled();
  }

  /**
   * Files that belong together, such as a web page and its pictures, get a folder of their own in which they find one
   * another.
   */
  override async downloadOrPrefetch(module: CoreCourseModuleData, courseId: number, prefetch?: boolean): Promise<void> {
    // Stays undefined for a single file that isn't a web page or a module without `url`; no
    // special folder is then asked for.
    const folder =
      module.url && AddonModResourceHelper.isDisplayedInIframe(module)
        ? await CoreFilepool.getPackageDirPathByUrl(CoreSites.getCurrentSiteId(), module.url)
        : undefined;
    // The record isn't used here; it is read so that the display options are fetched along with
    // the files. If either part fails, the download as a whole fails.
    await Promise.all([
      super.downloadOrPrefetch(module, courseId, prefetch, folder),
      AddonModResource.getResourceData(courseId, module.id),
    ]);
  }

  override invalidateContent(moduleId: number, courseId: number): Promise<void> {
    return AddonModResource.invalidateContent(moduleId, courseId);
  }

  /**
   * Leaves the downloaded files alone, unlike `invalidateContent`.
   */
  override async invalidateModule(module: CoreCourseModuleData, courseId: number = module.course): Promise<void> {
    await CoreUtils.allPromises([
      AddonModResource.invalidateResourceData(courseId),
      CoreCourse.invalidateModule(module.id, undefined, 'resource'),
    ]);
  }

  /** Sites before 3.7 can't give the app files of one kind of repository. */
  override async isDownloadable(module: CoreCourseModuleData, courseId: number): Promise<boolean> {
    if (CoreSites.getCurrentSite()?.isVersionGreaterEqualThan('3.7')) return true;
    // The kind of repository is known only from the contents or `contentsinfo`. With neither
    // loaded, `isNextcloudFile` would return false and the file would wrongly pass as
    // downloadable.
    await this.loadContents(module, courseId);
    return !AddonModResourceHelper.isNextcloudFile(module);
  }
}

export const AddonModResourcePrefetchHandler = makeSingletonProxy(AddonModResourcePrefetchHandlerService);
