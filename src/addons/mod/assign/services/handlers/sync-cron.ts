/*
 * Lets the app's scheduler start the synchronising of assignments, by passing its call on to the
 * sync service and telling it the interval.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_ASSIGN_SYNC_INTERVAL } from '../../constants';

/** Sends submissions and grades made offline from time to time. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonModAssignSyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    // Loaded on the first run, so registering the handler doesn't pull in the sync service.
    const { AddonModAssignSync } = await import('../assign-sync');
    // Awaited, so a failure reaches the scheduler.
    await AddonModAssignSync.syncAllAssignments(siteId, force);
  }

  getInterval(): number {
    return ADDON_MOD_ASSIGN_SYNC_INTERVAL;
  }
}

export const AddonModAssignSyncCronHandler = makeSingletonProxy(AddonModAssignSyncCronHandlerService);
