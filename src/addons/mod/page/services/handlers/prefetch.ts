/*
 * Downloads a page for use offline and marks stored data as outdated. The base class takes care of
 * the files, while the page's record and the invalidation go through `AddonModPage`.
 */
import { Injectable } from '@angular/core';
import { CoreCourseResourcePrefetchHandlerBase } from '@/core/features/course/classes/resource-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_PAGE_PREFETCH } from '../../constants';
import { AddonModPage } from '../page';

/** Makes pages available offline. */
@Injectable({ providedIn: 'root' })
export class AddonModPagePrefetchHandlerService extends CoreCourseResourcePrefetchHandlerBase {
  constructor() {
    super();
    // Has to come after `super()`, so that these settings replace any defaults that the base class
    // gives the same fields.
    Object.assign(this, ADDON_MOD_PAGE_PREFETCH);
  }

  override isEnabled(): Promise<boolean> {
    return AddonModPage.isPluginEnabled();
  }

  override async downloadOrPrefetch(module: CoreCourseModuleData, courseId: number, prefetch?: boolean): Promise<void> {
    // The screen reads the record as well as the files, so both are fetched. If either fails, the
    // download fails.
    await Promise.all([
      super.downloadOrPrefetch(module, courseId, prefetch),
      AddonModPage.getPageData(courseId, module.id),
    ]);
  }

  override invalidateContent(moduleId: number, courseId: number): Promise<void> {
    return AddonModPage.invalidateContent(moduleId, courseId);
  }

  override async invalidateModule(module: CoreCourseModuleData, courseId: number = module.course): Promise<void> {
    // Unlike `invalidateContent`, this leaves the downloaded files alone and covers just the
    // record and the course module.
    await CoreUtils.allPromises([AddonModPage.invalidatePageData(courseId), CoreCourse.invalidateModule(module.id)]);
  }
}

export const AddonModPagePrefetchHandler = makeSingletonProxy(AddonModPagePrefetchHandlerService);
