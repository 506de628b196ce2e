/*
 * Lets the cron service start the sync of courses, passing the site id and the force flag on
 * unchanged.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreCourseSync } from '../course-sync';

/** Syncs courses in the background. */
@Injectable({ providedIn: 'root' })
export class CoreCourseSyncCronHandlerService implements CoreCronHandler {
  readonly name = 'CoreCourseSyncCronHandler';

  execute(siteId?: string, force?: boolean): Promise<void> {
    return CoreCourseSync.syncAllCourses(siteId, force);
  }

  /**
   * Read from the sync service on each call, so the interval is defined in one place.
   */
  getInterval(): number {
    return CoreCourseSync.syncInterval;
  }
}

export const CoreCourseSyncCronHandler = makeSingletonProxy(CoreCourseSyncCronHandlerService);
