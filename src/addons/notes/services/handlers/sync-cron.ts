/*
 * Lets the app's scheduler start a sync of waiting notes at a fixed interval.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_NOTES_SYNC_INTERVAL } from '../../constants';

/** Sends notes that wait on the device from time to time. */
@Injectable({ providedIn: 'root' })
export class AddonNotesSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonNotesSyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    // The sync service is loaded only when a run starts. With force, courses that were synced a
    // short while ago are included too.
    const { AddonNotesSync } = await import('../notes-sync');
    await AddonNotesSync.syncAllNotes(siteId, force);
  }

  getInterval(): number {
    return ADDON_NOTES_SYNC_INTERVAL;
  }
}

export const AddonNotesSyncCronHandler = makeSingletonProxy(AddonNotesSyncCronHandlerService);
