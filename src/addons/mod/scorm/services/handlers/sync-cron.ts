/*
 * Gives the cron delegate a job that syncs the stored attempts of one site or of those the sync
 * service picks, at the interval from the constants.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_SCORM_SYNC_INTERVAL } from '../../constants';

/** Sends attempts made offline from time to time. */
@Injectable({ providedIn: 'root' })
export class AddonModScormSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonModScormSyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    // Imported when the job runs, so registering the handler doesn't load the sync code.
    const { AddonModScormSync } = await import('../scorm-sync');
    await AddonModScormSync.syncAllScorms(siteId, force);
  }

  getInterval(): number {
    return ADDON_MOD_SCORM_SYNC_INTERVAL;
  }
}

export const AddonModScormSyncCronHandler = makeSingletonProxy(AddonModScormSyncCronHandlerService);
