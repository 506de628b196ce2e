import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';

/**
 * What the user has just sent to a room. It stays on the device until they see what has become of it: the system may
 * end the app meanwhile. Never rejects, as a full device can still send.
 */
export class AddonModChatUnsentText {
  constructor(
    private readonly chatId: number,
    private readonly siteId: string,
  ) {}

  /** Answers nothing when there is none. */
  async get(): Promise<string> {
    return (await this.onSite((site, name) => site.getLocalSiteConfig(name, ''))) ?? '';
  }

  async set(text: string): Promise<void> {
    await this.onSite((site, name) => site.setLocalSiteConfig(name, text));
  }

  async forget(): Promise<void> {
    await this.onSite((site, name) => site.deleteSiteConfig(name));
  }

  private async onSite<T>(work: (site: CoreSite, name: string) => Promise<T>): Promise<T | undefined> {
    return CoreUtils.ignoreErrors(
      CoreSites.getSite(this.siteId).then((site) => work(site, `AddonModChat:unsent:${this.chatId}`)),
    );
  }
}
