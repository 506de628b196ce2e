import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreSite } from './site/site';

/**
 * A text of which it isn't certain yet that it was sent. It stays on the device, as the system may end the app at any
 * time. Never rejects, as a full device can still send.
 *
 * When the page goes, its databases go with it, and only what is stored without waiting is still stored. So each text
 * lies in the local storage until the database has it.
 */
export class CoreUnsentText {
  constructor(
    private readonly name: string,
    private readonly siteId: string,
  ) {}

  /** Answers an empty text when there is none. */
  async get(): Promise<string> {
    return (
      localStorage.getItem(this.key) ?? (await this.onSite((site) => site.getLocalSiteConfig(this.name, ''))) ?? ''
    );
  }

  async set(text: string): Promise<void> {
    await this.store(text, (site) => site.setLocalSiteConfig(this.name, text));
  }

  async forget(): Promise<void> {
    await this.store('', (site) => site.deleteSiteConfig(this.name));
  }

  private get key(): string {
    return `unsent-text:${this.siteId}:${this.name}`;
  }

  private async store(text: string, work: (site: CoreSite) => Promise<void>): Promise<void> {
    try {
      localStorage.setItem(this.key, text);
    } catch {
      localStorage.removeItem(this.key); // too long for this storage, which must not keep an older text
    }
    await this.onSite(async (site) => {
      await work(site);
      // something newer is still on its way
      if (localStorage.getItem(this.key) === text) localStorage.removeItem(this.key);
    });
  }

  private async onSite<T>(work: (site: CoreSite) => Promise<T>): Promise<T | undefined> {
    return CoreUtils.ignoreErrors(CoreSites.getSite(this.siteId).then(work));
  }
}
