import { CoreConfig } from '@/core/services/config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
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

/** Who was logged in last in the browser, and when (in seconds). */
interface BrowserLogin {
  userId: number;
  time: number;
}

/** By the site's address: its accounts share one session there, which outlives the app. */
const getLoginSetting = (siteUrl: string): string => `CoreSiteBrowserLogin:${siteUrl}`;

/** Opens pages of a site in a browser that is logged in already. */
export class CoreSiteAutoLogin {
  private readonly logger = CoreLogger.getInstance('CoreSite');

  constructor(private readonly site: CoreSite) {}

  /** Rejects when the page would open in the session of somebody else. */
  async getUrl(url: string, showModal: boolean): Promise<string> {
    const privatetoken = this.site.getPrivateToken();
    if (!privatetoken || !this.site.containsUrl(url)) return url;

    const userId = this.site.getUserId();
    const setting = getLoginSetting(this.site.getURL());
    const last = CoreTextUtils.parseJSON<BrowserLogin | null>(await CoreConfig.get(setting, 'null'), null);
    const isOthersSession = !!last && last.userId !== userId;
    if (last && !isOthersSession && await this.isTooEarly(last.time)) return url;

    const modal = showModal ? await CoreDomUtils.showModalLoading() : undefined;
    try {
      const { autologinurl, key } = await this.site.write<{ autologinurl?: string; key?: string }>(FUNCTION, { privatetoken });
      if (!autologinurl || !key) return url;

      const login: BrowserLogin = { userId, time: CoreTimeUtils.timestamp() };
      await CoreConfig.set(setting, JSON.stringify(login));
      return `${autologinurl}?userid=${userId}&key=${key}&urltogo=${encodeURIComponent(url)}`;
    } catch (error) {
      if (isOthersSession) throw error;
      this.logger.debug('No auto-login: the page will ask for the password', error);
      return url;
    } finally {
      void modal?.dismiss();
    }
  }

  /** @param alertMessage Told before the page opens, instead of the warning that the app is left. */
  async open(inApp: boolean, url: string, options: CoreSiteOpenOptions = {}, alertMessage?: string): Promise<InAppBrowserWindow | void> {
    let autoLoginUrl: string;
    try {
      autoLoginUrl = await this.getUrl(url, true);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      return;
    }
    const openOptions = { ...options, originalUrl: url };
    if (alertMessage) {
      const alert = await CoreDomUtils.showAlert(Translate.instant('core.notice'), alertMessage, undefined, NOTICE_TIME);
      await alert.onDidDismiss();
      openOptions.showBrowserWarning = false;
    }

    return inApp ? CoreUtils.openInApp(autoLoginUrl, openOptions) : CoreUtils.openInBrowser(autoLoginUrl, openOptions);
  }

  /** Sites refuse a second key so soon, as the browser still has its session. */
  private async isTooEarly(lastTime: number): Promise<boolean> {
    const pause = await CoreUtils.ignoreErrors(this.site.getConfig('tool_mobile_autologinmintimebetweenreq'));
    return CoreTimeUtils.timestamp() - lastTime < Number(pause ?? DEFAULT_PAUSE);
  }
}
