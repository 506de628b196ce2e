/*
 * Fetches the public configuration of a site, by default the current one, and has CoreSites
 * compare the app with it. Without a site, it does nothing.
 */
import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';

/** Regularly checks whether the site needs a newer version of the app. */
@Injectable({ providedIn: 'root' })
export class CoreLoginCronHandlerService implements CoreCronHandler {
  readonly name = 'CoreLoginCronHandler';

  async execute(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    if (!siteId) return;

    const site = await CoreSites.getSite(siteId);
    // A cached configuration could hide a new requirement. If the request fails, config is
    // undefined.
    const config = await CoreUtils.ignoreErrors(
      site.getPublicConfig({ readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK }),
    );
    // This isn't awaited, so the job can end while the message is still open.
    void CoreUtils.ignoreErrors(CoreSites.checkApplication(config)); // this shows the message itself
  }

  isSync(): boolean {
    return true;
  }
}

export const CoreLoginCronHandler = makeSingletonProxy(CoreLoginCronHandlerService);
