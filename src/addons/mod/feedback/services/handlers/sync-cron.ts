/*
 * Lets the app's scheduler start the synchronisation of feedbacks at a fixed interval. The sync
 * service is imported at each run instead of at start-up, and a failure in it rejects the run.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_FEEDBACK_SYNC_INTERVAL } from '../../constants';

/** Sends answers made offline from time to time. */
@Injectable({ providedIn: 'root' })
export class AddonModFeedbackSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonModFeedbackSyncCronHandler';

  /**
   * Both arguments are passed on as they come, so the sync service decides what a missing site or
   * force means.
   */
  async execute(siteId?: string, force?: boolean): Promise<void> {
    const { AddonModFeedbackSync } = await import('../feedback-sync');
    await AddonModFeedbackSync.syncAllFeedbacks(siteId, force);
  }

  getInterval(): number {
    return ADDON_MOD_FEEDBACK_SYNC_INTERVAL;
  }
}

export const AddonModFeedbackSyncCronHandler = makeSingletonProxy(AddonModFeedbackSyncCronHandlerService);
