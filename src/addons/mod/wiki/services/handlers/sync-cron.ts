/*
 * Gives the cron service a job that syncs waiting wiki pages, and the interval between runs. The
 * sync code is imported when the job runs, so this handler alone doesn't load it at startup.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_WIKI_SYNC_INTERVAL } from '../../constants';

/** Sends pages that were written offline from time to time. */
@Injectable({ providedIn: 'root' })
export class AddonModWikiSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonModWikiSyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    const { AddonModWikiSync } = await import('../wiki-sync');
    // Without force, subwikis that were synced a moment ago are skipped.
    await AddonModWikiSync.syncAllWikis(siteId, force);
  }

  getInterval(): number {
    return ADDON_MOD_WIKI_SYNC_INTERVAL;
  }
}

export const AddonModWikiSyncCronHandler = makeSingletonProxy(AddonModWikiSyncCronHandlerService);
