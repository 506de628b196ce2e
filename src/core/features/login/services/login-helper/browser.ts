import { Injectable } from '@angular/core';
import { Md5 } from 'ts-md5';
import { CoreError } from '@/core/classes/errors/error';
import { CorePromisedValue } from '@/core/classes/promised-value';
import type { CoreSiteIdentityProvider } from '@/core/classes/site/types';
import { CoreConstants } from '@/core/constants';
import { CoreApp, type CoreRedirectPayload } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreBrowserSessions } from '@/core/services/sites/browser-sessions';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { CorePath } from '@/core/singletons/path';
import { LAUNCH_PATH } from '@/protocol';
import { RECONNECT_PATH } from '../../constants';
import type { CoreLoginLaunchData, CoreLoginSSOData, CoreLoginSSOParams } from '../../types';
import { getIdentityProviderId, isSSOEmbeddedBrowser } from './site-config';

/**
 * Logs people in on a page of their site, in a browser. At the end, that page opens an address with the app's own
 * scheme, which has the tokens and a signature. The signature is made with the site's address and a secret (the
 * "passport"). Only the site has got this secret, so nobody else can log the app in.
 */
@Injectable({ providedIn: 'root' })
export class CoreLoginBrowser {
  private readonly logger = CoreLogger.getInstance('CoreLoginHelper');
  private waitingForBrowser?: CorePromisedValue<void>;

  /** Stores what is needed when the user comes back from the browser. Answers the address to open. */
  async prepareForSSOLogin(
    siteUrl: string,
    service?: string,
    launchUrl?: string,
    redirect: CoreRedirectPayload = {},
    urlParams: CoreLoginSSOParams = {},
  ): Promise<string> {
    const passport = randomShare() * 1000;
    const launchData: CoreLoginLaunchData = { ...redirect, siteUrl, passport, ssoUrlParams: urlParams };
    // awaited, as the system may close the app as soon as the browser is open
    await CoreConfig.set(CoreConstants.LOGIN_LAUNCH_DATA, JSON.stringify(launchData));

    const page = launchUrl || CorePath.concatenatePaths(siteUrl, LAUNCH_PATH);
    const scheme = CoreConstants.CONFIG.customurlscheme;
    const query = `service=${service || CoreSites.determineService()}&passport=${passport}&urlscheme=${scheme}`;
    return CoreUrlUtils.addParamsToUrl(`${page}?${query}`, urlParams);
  }

  async openBrowserForSSOLogin(
    siteUrl: string,
    loginType?: number,
    service?: string,
    launchUrl?: string,
    redirect?: CoreRedirectPayload,
  ): Promise<void> {
    const url = await this.prepareForSSOLogin(siteUrl, service, launchUrl, redirect);
    this.logger.debug('openBrowserForSSOLogin loginUrl:', withoutPassport(url));

    if (isSSOEmbeddedBrowser(loginType)) {
      CoreUtils.openInApp(url, {
        clearsessioncache: 'yes',
        closebuttoncaption: Translate.instant('core.login.cancel'),
        offersOutside: true,
        // a later page of the login doesn't lead back to the app
        openOutside: () => this.openOutside(url),
      });
    } else {
      await this.openOutside(url);
    }
  }

  /** Opens the login page of an identity provider. Answers false if that isn't possible. */
  async openBrowserForOAuthLogin(
    siteUrl: string,
    provider: CoreSiteIdentityProvider,
    launchUrl?: string,
    redirect?: CoreRedirectPayload,
  ): Promise<boolean> {
    const oauthsso = provider.url && getIdentityProviderId(provider.url);
    if (!oauthsso) return false;

    const url = await this.prepareForSSOLogin(siteUrl, undefined, launchUrl, redirect, { oauthsso });
    this.logger.debug('openBrowserForOAuthLogin loginUrl:', withoutPassport(url));
    await this.openOutside(url);
    return true;
  }

  /**
   * Checks the text with which a browser login has returned. It is only accepted if the login was started in this app.
   */
  async validateBrowserSSOLogin(returnText: string): Promise<CoreLoginSSOData> {
    const [signature, token, privateToken] = returnText.split(':::');
    const { siteUrl, passport, ...data } = await this.takeLaunchData();

    const signedUrl = [siteUrl, withOtherProtocol(siteUrl)].find(
      (url) => Md5.hashStr(`${url}${passport}`) === signature,
    );
    if (!signedUrl) {
      this.logger.debug('The signature of a log-in differs from the expected one');
      throw new CoreError(Translate.instant('core.unexpectederror'));
    }
    this.logger.debug('Signature validated');
    return { ...data, siteUrl: signedUrl, token, privateToken };
  }

  /** Logs in with the result of a browser login. Answers the id of the account. */
  handleSSOLoginAuthentication(
    siteUrl: string,
    token: string,
    privateToken?: string,
    oauthId?: number,
  ): Promise<string> {
    return CoreSites.newSite(siteUrl, token, privateToken, true, oauthId);
  }

  getOAuthIdFromParams(params?: CoreLoginSSOParams): number | undefined {
    return params?.oauthsso === undefined ? undefined : Number(params.oauthsso);
  }

  /** Waits until the browser is closed that was opened for the login. */
  async waitForBrowser(): Promise<void> {
    this.waitingForBrowser ??= new CorePromisedValue();
    await this.waitingForBrowser;
  }

  stopWaitingForBrowser(): void {
    this.waitingForBrowser?.resolve();
    this.waitingForBrowser = undefined;
  }

  isWaitingForBrowser(): boolean {
    return !!this.waitingForBrowser;
  }

  /** If the user has closed the browser without logging in again, leaves the account, as its session has ended. */
  async checkLogout(): Promise<void> {
    const isExpired = CoreSites.getCurrentSite()?.isLoggedOut() && CoreNavigator.isCurrent(RECONNECT_PATH);
    if (isExpired && !CoreApp.isSSOAuthenticationOngoing()) await CoreSites.logout();
  }

  /**
   * Opens the system's browser. The user comes back with an address of the app's scheme, which may start the app again.
   */
  private async openOutside(url: string): Promise<void> {
    await CoreUtils.openInBrowser(url, { showBrowserWarning: false });
    // the user may have stayed, as somebody else could still be logged in there
    if (!CoreBrowserSessions.mayBeOthers(url, 'browser')) CoreApp.closeApp();
  }

  /**
   * Reads the data of the login that was started, and deletes them. So each login can only return once, even if it has
   * failed.
   */
  private async takeLaunchData(): Promise<CoreLoginLaunchData> {
    try {
      return JSON.parse(await CoreConfig.get<string>(CoreConstants.LOGIN_LAUNCH_DATA)) as CoreLoginLaunchData;
    } catch {
      throw new CoreError('No launch data stored.');
    } finally {
      await CoreConfig.delete(CoreConstants.LOGIN_LAUNCH_DATA);
    }
  }
}

/** A random number from 0 to 1 that can't be guessed. */
function randomShare(): number {
  const [high, low] = crypto.getRandomValues(new Uint32Array(2));
  return (high * 2 ** 21 + (low >>> 11)) / 2 ** 53;
}

/** Some sites sign with the address that they had before a redirect, which may have another protocol. */
function withOtherProtocol(url: string): string {
  return url.includes('https://') ? url.replace('https://', 'http://') : url.replace('http://', 'https://');
}

/** Removes the secret from an address before it is written to the log, as it could be used to make a signature. */
function withoutPassport(url: string): string {
  return url.replace(/([?&]passport=)[^&]*/, '$1…');
}
