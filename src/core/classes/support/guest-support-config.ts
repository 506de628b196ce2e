import { CoreSites } from '@/core/services/sites';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { CoreUserSitelessSupportConfig } from './siteless-support-config';
import { CoreUserSupportConfig, readSupportConfiguration } from './support-config';

/** For somebody who has not logged in to the site yet. */
export class CoreUserGuestSupportConfig extends CoreUserSupportConfig {
  private readonly support: ReturnType<typeof readSupportConfiguration>;

  constructor(config: CoreSitePublicConfig) {
    super();
    this.support = readSupportConfiguration(config, config.httpswwwroot || config.wwwroot, false);
  }

  /** Reads the contact data from the site. If the site doesn't answer, its support can't be contacted from the app. */
  static async forSite(siteUrl: string): Promise<CoreUserSupportConfig> {
    try {
      return new CoreUserGuestSupportConfig(await CoreSites.getSitePublicConfig(siteUrl));
    } catch {
      return new CoreUserSitelessSupportConfig();
    }
  }

  canContactSupport(): boolean {
    return this.support.canContact;
  }

  getSupportPageUrl(): string | undefined {
    return this.support.url;
  }

  getSupportPageLang(): string | undefined {
    return this.support.lang;
  }
}
