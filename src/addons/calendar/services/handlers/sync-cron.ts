/*
 * Lets the cron run the calendar's synchronisation: it gives the interval and passes each run on
 * to the sync service.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_CALENDAR_SYNC_INTERVAL } from '../../constants';

/** Sends what was done to events without the site from time to time. */
@Injectable({ providedIn: 'root' })
export class AddonCalendarSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonCalendarSyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    // Loaded on the first run only, so that registering this handler doesn't pull in the sync
    // code. A failed load or sync rejects the promise of this method.
    const { AddonCalendarSync } = await import('../calendar-sync');
    await AddonCalendarSync.syncAllEvents(siteId, force);
  }

  getInterval(): number {
    return ADDON_CALENDAR_SYNC_INTERVAL;
  }
}

export const AddonCalendarSyncCronHandler = makeSingletonProxy(AddonCalendarSyncCronHandlerService);
