/*
 * Takes part in prefetching for external tools while reporting each of them as not downloadable.
 * What remains useful is invalidation, which is passed on to the tool provider.
 */
import { Injectable } from '@angular/core';
import { CoreCourseActivityPrefetchHandlerBase } from '@/core/features/course/classes/activity-prefetch-handler';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_LTI_PREFETCH } from '../../constants';
import { AddonModLti } from '../lti';

/** Tools live elsewhere: nothing can be downloaded. */
@Injectable({ providedIn: 'root' })
export class AddonModLtiPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  constructor() {
    super();
    // Runs after super(), so the shared name, modName and component replace values that the base
    // constructor may have set.
    Object.assign(this, ADDON_MOD_LTI_PREFETCH);
  }

  override async isDownloadable(): Promise<boolean> {
    return false;
  }

  override async invalidateModule(module: CoreCourseModuleData, courseId: number = module.course): Promise<void> {
    // Works on the tools of the whole course, not on this module alone.
    await AddonModLti.invalidateLti(courseId);
  }
}

export const AddonModLtiPrefetchHandler = makeSingletonProxy(AddonModLtiPrefetchHandlerService);
