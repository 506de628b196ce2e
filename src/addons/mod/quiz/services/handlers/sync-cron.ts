/*
 * Lets the app's scheduler start the sync of quizzes. The sync service is imported on the first
 * run, and execute waits for it, so a failed sync rejects to the caller; the interval is a shared
 * constant.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_QUIZ_SYNC_INTERVAL } from '../../constants';

/** Sends attempts made offline from time to time. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonModQuizSyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    const { AddonModQuizSync } = await import('../quiz-sync');
    await AddonModQuizSync.syncAllQuizzes(siteId, force);
  }

  getInterval(): number {
    return ADDON_MOD_QUIZ_SYNC_INTERVAL;
  }
}

export const AddonModQuizSyncCronHandler = makeSingletonProxy(AddonModQuizSyncCronHandlerService);
