import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';

/** Finds out from time to time whether a site wants a newer app. */
@Injectable({ providedIn: 'root' })
export class CoreLoginCronHandlerService implements CoreCronHandler {
  readonly name = 'CoreLoginCronHandler';

  async execute(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    if (!siteId) return;

    const site = await CoreSites.getSite(siteId);
    const config = await CoreUtils.ignoreErrors(site.getPublicConfig({ readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK }));
    void CoreUtils.ignoreErrors(CoreSites.checkApplication(config)); // it tells the user itself
  }

  isSync(): boolean {
    return true;
  }
}

export const CoreLoginCronHandler = makeSingletonProxy(CoreLoginCronHandlerService);
