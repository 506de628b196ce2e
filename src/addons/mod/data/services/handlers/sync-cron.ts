/*
 * Connects the synchronisation of databases to the app's regular background jobs, passing on the
 * site and the force flag unchanged.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_DATA_SYNC_INTERVAL } from '../../constants';

/** Regularly sends changes that are stored on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModDataSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonModDataSyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    // Imported on demand, so this handler doesn't load the synchronisation code until the job
    // first runs.
    const { AddonModDataSync } = await import('../data-sync');
    await AddonModDataSync.syncAllDatabases(siteId, force);
  }

  getInterval(): number {
    return ADDON_MOD_DATA_SYNC_INTERVAL;
  }
}

export const AddonModDataSyncCronHandler = makeSingletonProxy(AddonModDataSyncCronHandlerService);
