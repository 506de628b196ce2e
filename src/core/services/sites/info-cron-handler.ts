/*
 * Reads the site information again for one account or for all of them, as a periodic job that asks
 * for a run every three hours.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';

/**
 * In milliseconds: 3 × 60 × 60 × 1000 = 10800000.
 */
const THREE_HOURS = 10800000;

/** Regularly reads the site information of all accounts again. */
@Injectable({ providedIn: 'root' })
export class CoreSiteInfoCronHandlerService implements CoreCronHandler {
  readonly name = 'CoreSiteInfoCronHandler';

  async execute(siteId?: string): Promise<void> {
    const siteIds = siteId ? [siteId] : await CoreSites.getSitesIds();
    // The updates start together, so a slow site doesn't delay the requests to the others.
    await CoreUtils.allPromises(siteIds.map((id) => CoreSites.updateSiteInfo(id)));
  }

  getInterval(): number {
    return THREE_HOURS;
  }

  isSync(): boolean {
    return false;
  }
}

export const CoreSiteInfoCronHandler = makeSingletonProxy(CoreSiteInfoCronHandlerService);
