/*
 * Lets the app's cron run the synchronisation of lessons at a fixed interval; the work itself is
 * left to the sync service.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_LESSON_SYNC_INTERVAL } from '../../constants';

/** Sends from time to time what was done in lessons offline. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonModLessonSyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    // Loaded when the job runs, so registering the handler doesn't pull in the sync code.
    const { AddonModLessonSync } = await import('../lesson-sync');
    await AddonModLessonSync.syncAllLessons(siteId, force);
  }

  getInterval(): number {
    return ADDON_MOD_LESSON_SYNC_INTERVAL;
  }
}

export const AddonModLessonSyncCronHandler = makeSingletonProxy(AddonModLessonSyncCronHandlerService);
