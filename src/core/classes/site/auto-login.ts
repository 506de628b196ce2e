import { CoreConstants } from '@/core/constants';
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

/**
 * Shortest time between two automatic logins in a browser, in seconds. Only used when the site doesn't tell its own.
 */
const DEFAULT_PAUSE = 360;

/** How long a notice is shown before the page opens, in milliseconds. */
const NOTICE_TIME = 3000;

export type CoreSiteOpenOptions = NonNullable<Parameters<typeof CoreUtils.openInApp>[1]>;

/** Which user was logged in automatically in the browser last, and when (in seconds). */
interface BrowserLogin {
  userId: number;
  time: number;
}

/**
 * Name of the stored value for a site's address. All accounts on that site share one session in the browser, which also
 * goes on when the app is closed.
 */
const getLoginSetting = (siteUrl: string): string => `CoreSiteBrowserLogin:${siteUrl}`;

/** Opens pages of a site in a browser that is logged in already. */
export class CoreSiteAutoLogin {
  private readonly logger = CoreLogger.getInstance('CoreSite');

  constructor(private readonly site: CoreSite) {}

  /**
   * The address with which a page opens for a logged-in user. Rejects when the browser has a session of another user.
   */
  async getUrl(url: string, showModal: boolean): Promise<string> {
    const privatetoken = this.site.getPrivateToken();
    if (!privatetoken || !this.site.containsUrl(url)) return url;

    const userId = this.site.getUserId();
    const setting = getLoginSetting(this.site.getURL());
    const last = CoreTextUtils.parseJSON<BrowserLogin | null>(await CoreConfig.get(setting, 'null'), null);
    if (last?.userId === userId && (await this.isTooEarly(last.time))) return url;
    // A session of another user ends after some hours. The site may refuse each login of this one, as some do for
    // administrators, who could never open a page otherwise.
    const isOthersSession =
      !!last && last.userId !== userId && CoreTimeUtils.timestamp() - last.time < CoreConstants.SECONDS_DAY;

    const modal = showModal ? await CoreDomUtils.showModalLoading() : undefined;
    try {
      const { autologinurl, key } = await this.site.write<{ autologinurl?: string; key?: string }>(FUNCTION, {
        privatetoken,
      });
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

  /**
   * @param alertMessage A message that is shown before the page opens, in place of the warning that the user leaves the
   * app.
   */
  async open(
    inApp: boolean,
    url: string,
    options: CoreSiteOpenOptions = {},
    alertMessage?: string,
  ): Promise<InAppBrowserWindow | void> {
    let autoLoginUrl: string;
    try {
      autoLoginUrl = await this.getUrl(url, true);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      return;
    }
    const openOptions = { ...options, originalUrl: url };
    if (alertMessage) {
      const alert = await CoreDomUtils.showAlert(
        Translate.instant('core.notice'),
        alertMessage,
        undefined,
        NOTICE_TIME,
      );
      await alert.onDidDismiss();
      openOptions.showBrowserWarning = false;
    }

    return inApp ? CoreUtils.openInApp(autoLoginUrl, openOptions) : CoreUtils.openInBrowser(autoLoginUrl, openOptions);
  }

  /**
   * Whether the last automatic login was a short while ago. The site would refuse another one, and the browser still
   * has its session.
   */
  private async isTooEarly(lastTime: number): Promise<boolean> {
    const pause = await CoreUtils.ignoreErrors(this.site.getConfig('tool_mobile_autologinmintimebetweenreq'));
    const elapsed = CoreTimeUtils.timestamp() - lastTime;
    // A time in the future means that the device's clock was set back since. The user must not wait until then.
    return elapsed >= 0 && elapsed < Number(pause ?? DEFAULT_PAUSE);
  }
}
