/*
 * Gives the cron delegate a job that sends the private file uploads still waiting on the device,
 * leaving the work and its failures to the sync provider.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';

/** Goes on with uploads of private files that were cut off. */
@Injectable({ providedIn: 'root' })
export class AddonPrivateFilesSyncCronHandlerService implements CoreCronHandler {
  name = 'AddonPrivateFilesSyncCronHandler';

  async execute(siteId?: string): Promise<void> {
    // Loaded on the first run, so registering the handler does not pull in the sync code.
    const { AddonPrivateFilesSync } = await import('../privatefiles-sync');
    await AddonPrivateFilesSync.syncAllUploads(siteId);
  }
}

export const AddonPrivateFilesSyncCronHandler = makeSingletonProxy(AddonPrivateFilesSyncCronHandlerService);
