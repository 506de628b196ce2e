/*
 * Answers whether and where a logged-in user can reach the support, based on the settings stored
 * for the site. The three public getters each go through read(), which hands these settings to
 * readSupportConfiguration.
 */
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { CoreUserSupportConfig, readSupportConfiguration } from './support-config';

/** For somebody who is logged in to the site. */
export class CoreUserAuthenticatedSupportConfig extends CoreUserSupportConfig {
  constructor(private readonly site: CoreSite) {
    super();
  }

  static forCurrentSite(): CoreUserAuthenticatedSupportConfig {
    return new CoreUserAuthenticatedSupportConfig(CoreSites.getRequiredCurrentSite());
  }

  canContactSupport(): boolean {
    return this.read().canContact;
  }

  getSupportPageUrl(): string | undefined {
    return this.read().url;
  }

  getSupportPageLang(): string | undefined {
    return this.read().lang;
  }

  /** Read each time, as the site's settings may be updated while the app runs. */
  private read(): ReturnType<typeof readSupportConfiguration> {
    // Number(undefined) would be NaN, which ?? doesn't replace and which fails every comparison. A
    // missing setting therefore stays undefined, so that readSupportConfiguration can apply its
    // default.
    const { supportavailability, supportpage, supportpagelang } = this.site.getStoredConfig() ?? {};
    const availability = supportavailability === undefined ? undefined : Number(supportavailability);
    return readSupportConfiguration(
      { supportavailability: availability, supportpage, supportpagelang },
      this.site.getURL(),
      true,
    );
  }
}
