/*
 * Lets the app's scheduler send waiting answers: each run passes the site and the force flag on to
 * the sync service, and the interval is the same constant that this service uses.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_CHOICE_SYNC_INTERVAL } from '../../constants';

/** Sends answers made offline from time to time. */
@Injectable({ providedIn: 'root' })
export class AddonModChoiceSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonModChoiceSyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    // Imported during the run, so registering the handler doesn't by itself load the sync service.
    const { AddonModChoiceSync } = await import('../choice-sync');
    await AddonModChoiceSync.syncAllChoices(siteId, force);
  }

  getInterval(): number {
    return ADDON_MOD_CHOICE_SYNC_INTERVAL;
  }
}

export const AddonModChoiceSyncCronHandler = makeSingletonProxy(AddonModChoiceSyncCronHandlerService);
