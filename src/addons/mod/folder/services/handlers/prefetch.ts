/*
 * Downloads a folder through the base class and reads its record along with it, so that the record
 * is there offline too. Invalidating goes through the same provider as reading, which keeps the
 * cache keys in one place.
 */
import { Injectable } from '@angular/core';
import { CoreCourseResourcePrefetchHandlerBase } from '@/core/features/course/classes/resource-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_FOLDER_PREFETCH } from '../../constants';
import { AddonModFolder } from '../folder';

/** Makes folders available offline. */
@Injectable({ providedIn: 'root' })
export class AddonModFolderPrefetchHandlerService extends CoreCourseResourcePrefetchHandlerBase {
  constructor() {
    super();
    // Runs after super(), so these settings replace fields of the same name from the base class.
    Object.assign(this, ADDON_MOD_FOLDER_PREFETCH);
  }

  override async downloadOrPrefetch(module: CoreCourseModuleData, courseId: number, prefetch?: boolean): Promise<void> {
    // Both start at once, and a failure of either rejects the whole, so success isn't reported
    // while the record is missing.
    await Promise.all([
      super.downloadOrPrefetch(module, courseId, prefetch),
      AddonModFolder.getFolder(courseId, module.id),
    ]);
  }

  override invalidateContent(moduleId: number, courseId: number): Promise<void> {
    return AddonModFolder.invalidateContent(moduleId, courseId);
  }

  /**
   * Falls back on the module's own course when the caller gives none.
   */
  override async invalidateModule(module: CoreCourseModuleData, courseId: number = module.course): Promise<void> {
    await CoreUtils.allPromises([
      AddonModFolder.invalidateFolderData(courseId),
      CoreCourse.invalidateModule(module.id),
    ]);
  }
}

export const AddonModFolderPrefetchHandler = makeSingletonProxy(AddonModFolderPrefetchHandlerService);
