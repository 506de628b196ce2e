/*
 * Hands the periodic sync over to the glossary sync service, passing on the site and the force
 * flag as they come. The service is imported inside execute, not along with this handler, and the
 * interval comes from a constant.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_MOD_GLOSSARY_SYNC_INTERVAL } from '../../constants';

/** Sends what was written offline from time to time. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossarySyncCronHandlerService implements CoreCronHandler {
  name = 'AddonModGlossarySyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    const { AddonModGlossarySync } = await import('../glossary-sync');
    await AddonModGlossarySync.syncAllGlossaries(siteId, force);
  }

  getInterval(): number {
    return ADDON_MOD_GLOSSARY_SYNC_INTERVAL;
  }
}

export const AddonModGlossarySyncCronHandler = makeSingletonProxy(AddonModGlossarySyncCronHandlerService);
