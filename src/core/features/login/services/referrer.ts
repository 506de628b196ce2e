import { Injectable } from '@angular/core';
import { CoreNative } from '@/core/features/native/services/native';
import { CoreConfig } from '@/core/services/config';
import { makeSingletonProxy } from '@/core/singletons';

/** If the app was installed with a link, reads from it to which site the app should connect. */
@Injectable({ providedIn: 'root' })
export class CoreReferrerService {
  /** Configuration key: 1 once the link was read. This is only done once. */
  static readonly INSTALL_REFERRER_CONSUMED = 'install_referrer_consumed';

  /** The site's address as the link holds it, if it names one. */
  async consumeInstallReferrerUrl(): Promise<string | undefined> {
    const plugin = CoreNative.plugin('installReferrer');
    if (!plugin || (await CoreConfig.get(CoreReferrerService.INSTALL_REFERRER_CONSUMED, 0))) return undefined;

    try {
      const { referrer = '' } = await plugin.getReferrer();
      return /siteurl=([^&]+)/.exec(referrer)?.[1];
    } catch {
      // the app store doesn't support this
      return undefined;
    } finally {
      await CoreConfig.set(CoreReferrerService.INSTALL_REFERRER_CONSUMED, 1);
    }
  }
}

export const CoreReferrer = makeSingletonProxy(CoreReferrerService);
