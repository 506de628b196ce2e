/*
 * Lets the cron delegate send waiting preferences at a fixed interval, by passing the work on to
 * CoreUserSync.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreUserSync } from '../user-sync';

const INTERVAL = 300000;

/** Sends preferences that were changed offline. */
@Injectable({ providedIn: 'root' })
export class CoreUserSyncCronHandlerService implements CoreCronHandler {
  readonly name = 'CoreUserSyncCronHandler';

  async execute(siteId?: string): Promise<void> {
    // Awaited so that a failed sync also rejects execute. Without a siteId, syncPreferences gets
    // undefined.
    await CoreUserSync.syncPreferences(siteId);
  }

  getInterval(): number {
    return INTERVAL;
  }
}

export const CoreUserSyncCronHandler = makeSingletonProxy(CoreUserSyncCronHandlerService);
