/*
 * Hands each scheduled run on to the sync of all workshops and tells how long to wait between
 * runs. A failed sync rejects `execute` too.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_WORKSHOP_SYNC_INTERVAL } from '../../constants';

/** Sends what was done offline in workshops from time to time. */
@Injectable({ providedIn: 'root' })
export class AddonModWorkshopSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonModWorkshopSyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    // Loaded when a run starts, so that this handler can be registered without the sync service.
    const { AddonModWorkshopSync } = await import('../workshop-sync');
    await AddonModWorkshopSync.syncAllWorkshops(siteId, force);
  }

  getInterval(): number {
    return ADDON_MOD_WORKSHOP_SYNC_INTERVAL;
  }
}

export const AddonModWorkshopSyncCronHandler = makeSingletonProxy(AddonModWorkshopSyncCronHandlerService);
