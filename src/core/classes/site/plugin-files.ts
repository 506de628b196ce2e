import { CoreNetwork } from '@/core/services/network';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreWS } from '@/core/services/ws';
import type { CoreSite } from './site';

/** Addresses under which the files of a site open without a session in the browser. */
export class CoreSitePluginFiles {
  /** Whether the user's access key opens files. Unknown before the first check. */
  private keyWorks?: boolean;
  private checking?: Promise<boolean>;

  constructor(private readonly site: CoreSite) {}

  async check(url: string): Promise<boolean> {
    if (!CoreUrlUtils.canUseTokenPluginFile(url, this.site.getURL(), this.getAccessKey())) return false;
    if (this.keyWorks !== undefined) return this.keyWorks;
    if (this.checking) return this.checking;
    if (!CoreNetwork.isOnline()) return true; // nothing can be downloaded now, and stored files go by this form

    this.checking = CoreWS.urlWorks(this.fixUrl(url));
    try {
      return this.keyWorks = await this.checking;
    } finally {
      this.checking = undefined;
    }
  }

  fixUrl(url: string): string {
    const accessKey = this.keyWorks === false ? undefined : this.getAccessKey();
    return CoreUrlUtils.fixPluginfileURL(url, this.site.token ?? '', this.site.getURL(), accessKey);
  }

  private getAccessKey(): string | undefined {
    return this.site.getInfo()?.userprivateaccesskey;
  }
}
