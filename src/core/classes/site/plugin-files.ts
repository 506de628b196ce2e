import { CoreNetwork } from '@/core/services/network';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreWS } from '@/core/services/ws';
import type { CoreSite } from './site';

/** Makes addresses with which files of the site open without a login. */
export class CoreSitePluginFiles {
  /** Whether files open with the user's access key. Undefined until that was checked. */
  private keyWorks?: boolean;
  private checking?: Promise<boolean>;

  constructor(private readonly site: CoreSite) {}

  async check(url: string): Promise<boolean> {
    if (!CoreUrlUtils.canUseTokenPluginFile(url, this.site.getURL(), this.getAccessKey())) return false;
    if (this.keyWorks !== undefined) return this.keyWorks;
    if (this.checking) return this.checking;
    // Offline, nothing can be checked. Files that are on the device were stored under the address with the key.
    if (!CoreNetwork.isOnline()) return true;

    this.checking = CoreWS.urlWorks(this.fixUrl(url));
    try {
      return (this.keyWorks = await this.checking);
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
