import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreSite } from './site/site';

/**
 * A text of which it isn't certain yet that it was sent. It stays on the device, as the system may end the app at any
 * time. Never rejects, as a full device can still send.
 */
export class CoreUnsentText {
  constructor(
    private readonly name: string,
    private readonly siteId: string,
  ) {}

  /** Answers an empty text when there is none. */
  async get(): Promise<string> {
    return (await this.onSite((site) => site.getLocalSiteConfig(this.name, ''))) ?? '';
  }

  async set(text: string): Promise<void> {
    await this.onSite((site) => site.setLocalSiteConfig(this.name, text));
  }

  async forget(): Promise<void> {
    await this.onSite((site) => site.deleteSiteConfig(this.name));
  }

  private async onSite<T>(work: (site: CoreSite) => Promise<T>): Promise<T | undefined> {
    return CoreUtils.ignoreErrors(CoreSites.getSite(this.siteId).then(work));
  }
}
