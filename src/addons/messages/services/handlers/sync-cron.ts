/*
 * Runs the sync of all discussions whenever the cron asks for it, at the interval of the messages'
 * constants.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MESSAGES_SYNC_INTERVAL } from '../../constants';

/** Sends from time to time what waits on the device. */
@Injectable({ providedIn: 'root' })
export class AddonMessagesSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonMessagesSyncCronHandler';

  async execute(siteId?: string): Promise<void> {
    // Imported on the first run, so that registering the handler doesn't load the sync code. A
    // failed sync rejects to the caller.
    const { AddonMessagesSync } = await import('../messages-sync');
    await AddonMessagesSync.syncAllDiscussions(siteId);
  }

  getInterval(): number {
    return ADDON_MESSAGES_SYNC_INTERVAL;
  }
}

export const AddonMessagesSyncCronHandler = makeSingletonProxy(AddonMessagesSyncCronHandlerService);
