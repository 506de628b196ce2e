/*
 * Gives the cron service a job for H5P activities, run at the interval set in the constants. The
 * site and the wish to force are passed on as they come, and the sync service is imported only
 * when the job runs.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_H5PACTIVITY_SYNC_INTERVAL } from '../../constants';

/** Sends what was done offline from time to time. */
@Injectable({ providedIn: 'root' })
export class AddonModH5PActivitySyncCronHandlerService implements CoreCronHandler {
  name = 'AddonModH5PActivitySyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    const { AddonModH5PActivitySync } = await import('../h5pactivity-sync');
    await AddonModH5PActivitySync.syncAllActivities(siteId, force);
  }

  getInterval(): number {
    return ADDON_MOD_H5PACTIVITY_SYNC_INTERVAL;
  }
}

export const AddonModH5PActivitySyncCronHandler = makeSingletonProxy(AddonModH5PActivitySyncCronHandlerService);
