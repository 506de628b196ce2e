/*
 * Hands each run to syncAllForums, with the site and the force flag unchanged, and tells how long
 * to wait between runs.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_FORUM_SYNC_INTERVAL } from '../../constants';

/** Sends what was written offline from time to time. */
@Injectable({ providedIn: 'root' })
export class AddonModForumSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonModForumSyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    // The sync service is loaded when a run needs it, not along with this handler.
    const { AddonModForumSync } = await import('../forum-sync');
    await AddonModForumSync.syncAllForums(siteId, force);
  }

  getInterval(): number {
    return ADDON_MOD_FORUM_SYNC_INTERVAL;
  }
}

export const AddonModForumSyncCronHandler = makeSingletonProxy(AddonModForumSyncCronHandlerService);
