import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import type { InAppBrowserWindow } from '@/device';
import type { CoreSite } from './site';

const FUNCTION = 'tool_mobile_get_autologin_key';

/** In seconds; for sites that don't say. */
const DEFAULT_PAUSE = 360;

/** In milliseconds. */
const NOTICE_TIME = 3000;

export type CoreSiteOpenOptions = NonNullable<Parameters<typeof CoreUtils.openInApp>[1]>;

/** Opens pages of a site in a browser that is logged in already. */
export class CoreSiteAutoLogin {
  private readonly logger = CoreLogger.getInstance('CoreSite');
  /** In seconds; 0 before the first time. */
  private lastAutoLogin = 0;

  constructor(private readonly site: CoreSite) {}

  async getUrl(url: string, showModal: boolean): Promise<string> {
    const privatetoken = this.site.getPrivateToken();
    if (!privatetoken || !this.site.containsUrl(url) || await this.isTooEarly()) return url;

    const userId = this.site.getUserId();
    const modal = showModal ? await CoreDomUtils.showModalLoading() : undefined;
    try {
      const { autologinurl, key } = await this.site.write<{ autologinurl?: string; key?: string }>(FUNCTION, { privatetoken });
      if (!autologinurl || !key) return url;

      this.lastAutoLogin = CoreTimeUtils.timestamp();
      return `${autologinurl}?userid=${userId}&key=${key}&urltogo=${encodeURIComponent(url)}`;
    } catch (error) {
      this.logger.debug('No auto-login: the page will ask for the password', error);
      return url;
    } finally {
      void modal?.dismiss();
    }
  }

  /** @param alertMessage Told before the page opens, instead of the warning that the app is left. */
  async open(inApp: boolean, url: string, options: CoreSiteOpenOptions = {}, alertMessage?: string): Promise<InAppBrowserWindow | void> {
    const autoLoginUrl = await this.getUrl(url, true);
    const openOptions = { ...options, originalUrl: url };
    if (alertMessage) {
      const alert = await CoreDomUtils.showAlert(Translate.instant('core.notice'), alertMessage, undefined, NOTICE_TIME);
      await alert.onDidDismiss();
      openOptions.showBrowserWarning = false;
    }

    return inApp ? CoreUtils.openInApp(autoLoginUrl, openOptions) : CoreUtils.openInBrowser(autoLoginUrl, openOptions);
  }

  /** Sites refuse a second key so soon, as the browser still has its session. */
  private async isTooEarly(): Promise<boolean> {
    if (!this.lastAutoLogin) return false;

    const pause = await CoreUtils.ignoreErrors(this.site.getConfig('tool_mobile_autologinmintimebetweenreq'));
    return CoreTimeUtils.timestamp() - this.lastAutoLogin < Number(pause ?? DEFAULT_PAUSE);
  }
}
