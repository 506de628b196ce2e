/*
 * Answers for URL activities that there is nothing to download, while an invalidation is passed on
 * to the course service under the fixed type "url". The proxy exported at the end is what
 * url.module.ts loads, on demand.
 */
import { Injectable } from '@angular/core';
import { CoreCourseResourcePrefetchHandlerBase } from '@/core/features/course/classes/resource-prefetch-handler';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_URL_PREFETCH } from '../../constants';

/** An address is all that there is: nothing can be downloaded. */
@Injectable({ providedIn: 'root' })
export class AddonModUrlPrefetchHandlerService extends CoreCourseResourcePrefetchHandlerBase {
  constructor() {
    super();
    // Has to come after `super()`, so that these constants replace fields of the same name set by
    // the base class.
    Object.assign(this, ADDON_MOD_URL_PREFETCH);
  }

  override async isDownloadable(): Promise<boolean> {
    return false;
  }

  override async downloadOrPrefetch(): Promise<void> {
    // nothing to download
  }

  override async invalidateModule(module: CoreCourseModuleData): Promise<void> {
    // The second argument is the place of the site id, which `invalidateContent` in url.ts fills
    // and this call leaves open.
    await CoreCourse.invalidateModule(module.id, undefined, 'url');
  }
}

export const AddonModUrlPrefetchHandler = makeSingletonProxy(AddonModUrlPrefetchHandlerService);
