import { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteConfig, CoreSiteInfo } from '@/core/classes/site/types';

/** Makes site objects. */
export class CoreSitesFactory {
  /** Without an id, the object has no database, and can only be used for requests that need no account. */
  static makeSite(
    id: string | undefined,
    siteUrl: string,
    token?: string,
    info?: CoreSiteInfo,
    privateToken?: string,
    config?: CoreSiteConfig,
    loggedOut = false,
  ): CoreSite {
    return new CoreSite(id, siteUrl, token, info, privateToken, config, loggedOut);
  }
}
