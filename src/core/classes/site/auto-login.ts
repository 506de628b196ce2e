import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreBrowserPlace, CoreBrowserSessions } from '@/core/services/sites/browser-sessions';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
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

/** Opens pages of a site in a browser that is logged in already. */
export class CoreSiteAutoLogin {
  private readonly logger = CoreLogger.getInstance('CoreSite');

  /** When the site has last given such an address, in seconds. */
  private lastLogin = 0;

  constructor(private readonly site: CoreSite) {}

  /**
   * The address with which a page opens for a logged-in user, or that of the page itself.
   *
   * @param place Where the page is going to open.
   */
  async getUrl(url: string, showModal: boolean, place: CoreBrowserPlace = 'frame'): Promise<string> {
    const privatetoken = this.site.getPrivateToken();
    if (!privatetoken || !this.site.containsUrl(url)) return url;

    const userId = this.site.getUserId();
    if (!CoreBrowserSessions.mayBeOthers(url, place) && (await this.isTooEarly())) return url;

    const modal = showModal ? await CoreDomUtils.showModalLoading() : undefined;
    try {
      const { autologinurl, key } = await this.site.write<{ autologinurl?: string; key?: string }>(FUNCTION, {
        privatetoken,
      });
      if (!autologinurl || !key) return url;

      this.lastLogin = CoreTimeUtils.timestamp();
      const loginUrl = `${autologinurl}?userid=${userId}&key=${key}&urltogo=${encodeURIComponent(url)}`;
      CoreBrowserSessions.addLogin(loginUrl);
      return loginUrl;
    } catch (error) {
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
    // The address may have a key that opens the file without a login. The browser would show it, and keep it in its history.
    const originalUrl = CoreUrlUtils.unfixPluginfileURL(url, this.site.getURL());
    const autoLoginUrl = await this.getUrl(originalUrl, true, inApp ? 'frame' : 'browser');
    const openOptions = { ...options, originalUrl };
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
  private async isTooEarly(): Promise<boolean> {
    if (!this.lastLogin) return false;
    const pause = await CoreUtils.ignoreErrors(this.site.getConfig('tool_mobile_autologinmintimebetweenreq'));
    const elapsed = CoreTimeUtils.timestamp() - this.lastLogin;
    // A time in the future means that the device's clock was set back since. The user must not wait until then.
    return elapsed >= 0 && elapsed < Number(pause ?? DEFAULT_PAUSE);
  }
}
