import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import type { CoreIonLoadingElement } from '@/core/classes/ion-loading';
import { CoreConstants } from '@/core/constants';
import { CoreContentLinksDelegate } from '@/core/features/contentlinks/services/contentlinks-delegate';
import { CoreContentLinksHelper } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites, type CoreSiteCheckResult } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { ApplicationInit, makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { CorePath } from '@/core/singletons/path';
import { CoreCustomURLSchemesHandleError } from './custom-url-schemes/handle-error';
import type { CoreCustomURLSchemeData } from './custom-url-schemes/types';

export { CoreCustomURLSchemesHandleError } from './custom-url-schemes/handle-error';
export type * from './custom-url-schemes/types';

const SCHEME = `${CoreConstants.CONFIG.customurlscheme}://`;
const LINK_SCHEME = `${SCHEME}link=`;
const TOKEN_SCHEME = `${SCHEME}token=`;

/** The device may report the same address twice. Within this time, it is only handled once. In milliseconds. */
const REPEATED_WITHIN = 3000;

/** The error text when the token of a login arrives while another one is being used. */
const DUPLICATED = 'Duplicated';

/**
 * Handles addresses with the app's own scheme, with which other apps, web pages and QR codes open the app: with a site
 * ("scheme://site?redirect=…"), a page ("scheme://link=…"), or the token of a login in the browser
 * ("scheme://token=…").
 */
@Injectable({ providedIn: 'root' })
export class CoreCustomURLSchemesProvider {
  private readonly logger = CoreLogger.getInstance('CoreCustomURLSchemesProvider');
  /** When each address was handled last. */
  private readonly lastUrls = new Map<string, number>();

  isCustomURL(url: string): boolean {
    return !!url && url.includes(SCHEME);
  }

  isCustomURLLink(url: string): boolean {
    return !!url && url.includes(LINK_SCHEME);
  }

  isCustomURLToken(url: string): boolean {
    return !!url && url.includes(TOKEN_SCHEME);
  }

  removeCustomURLScheme(url: string): string {
    return url.replace(SCHEME, '');
  }

  removeCustomURLLinkScheme(url: string): string {
    return url.replace(LINK_SCHEME, '');
  }

  removeCustomURLTokenScheme(url: string): string {
    return url.replace(TOKEN_SCHEME, '');
  }

  /** Handles an address, and shows why if it can't be opened. */
  async openCustomURL(url: string): Promise<void> {
    await this.handleCustomURL(url).catch((error: unknown) => this.treatHandleCustomURLError(error));
  }

  /** Handles an address. Pass its errors to `treatHandleCustomURLError`. */
  async handleCustomURL(url: string): Promise<void> {
    if (!this.isCustomURL(url)) throw new CoreCustomURLSchemesHandleError();
    if (this.isRepeated(url)) return;

    // the app may have been started by this address
    await ApplicationInit.donePromise;
    let loading = await CoreDomUtils.showModalLoading();
    let data: CoreCustomURLSchemeData | undefined;
    try {
      data = await this.parse(url);
      await this.checkAddresses(data);
      const question = await this.getTokenQuestion(data);
      if (question) {
        await loading.dismiss();
        await CoreDomUtils.showConfirm(question, undefined, Translate.instant('core.login.loginbutton'));
        loading = await CoreDomUtils.showModalLoading();
      }
      await this.open(data, loading);
    } catch (error) {
      throw data ? new CoreCustomURLSchemesHandleError(error, data) : error;
    } finally {
      await loading.dismiss();
      if (data?.isSSOToken) CoreApp.finishSSOAuthentication();
    }
  }

  /** Reads an address with a site. */
  async getCustomURLData(url: string): Promise<CoreCustomURLSchemeData> {
    if (!this.isCustomURL(url)) throw new CoreCustomURLSchemesHandleError();
    this.logger.debug('Treating custom URL scheme:', withoutTokens(url));

    const { address, username } = takeUsername(this.removeCustomURLScheme(url));
    const { token, privateToken, redirect } = CoreUrlUtils.extractUrlParams(address) as Partial<Record<string, string>>;
    const siteUrl = CoreUrlUtils.removeUrlParams(address);
    const [siteId] = CoreUrlUtils.isHttpURL(siteUrl) ? [] : await this.findAccounts(siteUrl, username);

    return {
      siteUrl: siteId ? (await CoreSites.getSite(siteId)).getURL() : siteUrl,
      username,
      token,
      privateToken,
      redirect,
      isAuthenticationURL: !!token,
    };
  }

  /** Reads an address with a page. */
  async getCustomURLLinkData(url: string): Promise<CoreCustomURLSchemeData> {
    if (!this.isCustomURLLink(url)) throw new CoreCustomURLSchemesHandleError();
    this.logger.debug('Treating custom URL scheme with link param:', withoutTokens(url));

    const { address: link, username } = takeUsername(this.removeCustomURLLinkScheme(url));
    const { site, siteIds } = await CoreSites.isStoredRootURL(link, username);
    if (site) return { siteUrl: site.getURL(), username };
    if (siteIds.length) return { siteUrl: (await CoreSites.getSite(siteIds[0])).getURL(), username, redirect: link };

    const siteUrl = CoreContentLinksDelegate.getSiteUrl(link);
    return siteUrl ? { siteUrl, username, redirect: link } : { siteUrl: link, username };
  }

  /** Reads the result of a login in the browser. The app then counts as logging in, until the caller ends that. */
  async getCustomURLTokenData(url: string): Promise<CoreCustomURLSchemeData> {
    if (!this.isCustomURLToken(url)) throw new CoreCustomURLSchemesHandleError();
    if (CoreApp.isSSOAuthenticationOngoing()) throw new CoreCustomURLSchemesHandleError(DUPLICATED);

    CoreApp.startSSOAuthentication();
    this.logger.debug('App launched by URL with the token of a log-in');
    try {
      const text = this.decodeToken(this.removeCustomURLTokenScheme(url).replace(/\/?#?\/?$/, ''));
      return { ...(await CoreLoginHelper.validateBrowserSSOLogin(text)), isAuthenticationURL: true, isSSOToken: true };
    } catch (error) {
      // otherwise the next login would count as a second one at the same time
      CoreApp.finishSSOAuthentication();
      throw error;
    }
  }

  /** Adds the account of a token, unless it is the current one. Answers its id. */
  async createSiteIfNeeded({
    siteUrl,
    token,
    privateToken,
    isSSOToken,
    ssoUrlParams,
  }: CoreCustomURLSchemeData): Promise<string | undefined> {
    if (!token) return undefined;

    const currentSite = CoreSites.getCurrentSite();
    const isInUse = !!currentSite && !currentSite.isLoggedOut();
    if (isInUse && currentSite.getToken() === token) return currentSite.getId();

    let url = siteUrl;
    if (!CoreUrlUtils.isHttpURL(url)) {
      const siteCheck = await CoreSites.checkSite(url);
      url = siteCheck.siteUrl;
      await CoreSites.checkApplication(siteCheck.config);
    }
    // if another account is in use, the user has to leave it first
    return CoreSites.newSite(
      url,
      token,
      privateToken,
      !!isSSOToken && !isInUse,
      CoreLoginHelper.getOAuthIdFromParams(ssoUrlParams),
    );
  }

  /** Opens the page for logging in on a site. If the user has to leave the current account for that, asks first. */
  async goToAddSite(
    { username, redirect: urlToOpen }: CoreCustomURLSchemeData,
    siteCheck: CoreSiteCheckResult,
  ): Promise<void> {
    // the address is a parameter of its own, as only that is left after a reload of the page
    const params = { username, urlToOpen, siteUrl: siteCheck.siteUrl, siteCheck };

    if (CoreSites.isLoggedIn()) {
      const question = CoreSites.getCurrentSite()?.containsUrl(siteCheck.siteUrl)
        ? 'confirmurlotheruser'
        : 'confirmurlothersite';
      await CoreDomUtils.showConfirm(Translate.instant(`core.contentlinks.${question}`));
      const redirect = { redirectPath: '/login/credentials', redirectOptions: { params } };
      if (!(await CoreNavigator.leaveSite(CoreConstants.NO_SITE_ID, redirect))) return;
    }
    await CoreNavigator.navigateToLoginCredentials(params);
  }

  /** Shows why an address could not be opened. */
  treatHandleCustomURLError(error: unknown): void {
    // other errors have no message that would help the user
    const { error: cause, data } = error instanceof CoreCustomURLSchemesHandleError ? error : {};
    if (cause === DUPLICATED) return;

    if (data?.isSSOToken && cause instanceof CoreWSError && cause.errorcode) {
      CoreLoginHelper.treatUserTokenError(data.siteUrl, cause);
      CoreSites.logout().catch((failure) =>
        this.logger.error('Error leaving the site after a refused log-in', failure),
      );
    } else {
      void CoreDomUtils.showErrorModalDefault(cause, Translate.instant('core.login.invalidsite'));
    }
  }

  private isRepeated(url: string): boolean {
    const now = Date.now();
    const last = this.lastUrls.get(url);
    if (last !== undefined && now - last < REPEATED_WITHIN) return true;
    this.lastUrls.set(url, now);
    return false;
  }

  private parse(url: string): Promise<CoreCustomURLSchemeData> {
    const address = decode(url)
      .replace(/\/?#.*$/s, '')
      .replace(/\/$/, '');
    if (this.isCustomURLToken(address)) return this.getCustomURLTokenData(address);
    // Some apps remove the colon of the second protocol in the address.
    if (this.isCustomURLLink(address))
      return this.getCustomURLLinkData(address.replace(/link=(https?)\/\//, 'link=$1://'));
    return this.getCustomURLData(address.replace(/\/\/(https?)\/\//, '//$1://'));
  }

  private async checkAddresses({ siteUrl, redirect }: CoreCustomURLSchemeData): Promise<void> {
    if (!(await CoreLoginHelper.isSiteUrlAllowed(siteUrl)))
      throw new CoreError(Translate.instant('core.errorurlschemeinvalidsite'));
    if (redirect && CoreUrlUtils.isHttpURL(redirect) && !mentionsSite(redirect, siteUrl)) {
      throw new CoreError(Translate.instant('core.contentlinks.errorredirectothersite'));
    }
  }

  /** @param loading The loading dialog. It is closed early when a question has to be shown. */
  private async open(data: CoreCustomURLSchemeData, loading: CoreIonLoadingElement): Promise<void> {
    const { siteUrl, username, redirect, isSSOToken } = data;
    const lastSiteId = CoreSites.getCurrentSiteId();
    const siteId = await this.createSiteIfNeeded(data);
    const url = redirect && !CoreUrlUtils.isHttpURL(redirect) ? CorePath.concatenatePaths(siteUrl, redirect) : redirect;
    if (isSSOToken || (siteId && CoreSites.isCurrentSite(siteId))) {
      const { redirectPath, redirectOptions, urlToOpen = url } = data;
      // The page of whoever had to log in again is not for somebody else: it could begin an attempt in his name.
      const isForUser = !lastSiteId || lastSiteId === siteId;
      const params = isForUser ? { redirectPath, redirectOptions, urlToOpen } : { urlToOpen };
      await CoreNavigator.navigateToSiteHome({ siteId, params });
      return;
    }

    const siteIds = siteId ? [siteId] : await this.findAccounts(siteUrl, username);
    if (siteIds.length > 1) {
      CoreContentLinksHelper.goToChooseSite(url ?? siteUrl);
    } else if (!siteIds.length) {
      const siteCheck = await CoreSites.checkSite(siteUrl);
      await loading.dismiss();
      await this.goToAddSite({ ...data, redirect: url }, siteCheck);
    } else {
      const site = await CoreSites.getSite(siteIds[0]);
      if (!url) return CoreContentLinksHelper.handleRootURL(site, false, true);

      await loading.dismiss();
      const isOpen = await CoreContentLinksHelper.handleLink(url, site.getInfo()?.username ?? username);
      if (!isOpen) void CoreDomUtils.showErrorModal('core.contentlinks.errornoactions', true);
    }
  }

  /**
   * The question to ask before a token is used. There is one if this app has not started the login and no account has
   * the token, as anybody can create such a link.
   */
  private async getTokenQuestion({ siteUrl, token, isSSOToken }: CoreCustomURLSchemeData): Promise<string | undefined> {
    if (!token || isSSOToken) return undefined;

    const accounts = await Promise.all((await this.findAccounts(siteUrl)).map((id) => CoreSites.getSite(id)));
    if (accounts.some((account) => account.getToken() === token)) return undefined;
    const key = accounts.length ? 'core.contentlinks.confirmurlotheraccount' : 'core.contentlinks.confirmurlnewsite';
    return Translate.instant(key, { site: CoreTextUtils.escapeHTML(siteUrl) });
  }

  /** The accounts on a site. Its address may have no protocol. */
  private findAccounts(siteUrl: string, username?: string): Promise<string[]> {
    return CoreSites.getSiteIdsFromUrl(
      CoreUrlUtils.isHttpURL(siteUrl) ? siteUrl : `https://${siteUrl}`,
      true,
      username,
    );
  }

  private decodeToken(text: string): string {
    try {
      return atob(text);
    } catch (error) {
      this.logger.error('Error decoding the token of a log-in', error);
      throw new CoreCustomURLSchemesHandleError();
    }
  }
}

export const CoreCustomURLSchemes = makeSingletonProxy(CoreCustomURLSchemesProvider);

/** Separates the user name from the address in "https://somebody@site". */
function takeUsername(url: string): { address: string; username?: string } {
  const username = CoreUrlUtils.getUsernameFromUrl(url);
  return username
    ? { address: url.replace(`${username}@`, ''), username: CoreTextUtils.decodeURIComponent(username) }
    : { address: url };
}

/**
 * Decodes an address. If only its parameters are encoded, these are left for later, as they could not be told apart
 * otherwise.
 */
function decode(url: string): string {
  return /:\/\/(?:token=|[^?#]*%3A%2F%2F)/i.test(url)
    ? CoreTextUtils.decodeURIComponent(url)
    : CoreTextUtils.decodeURI(url);
}

/** Compares addresses of sites, without the protocol and "www.". */
function mentionsSite(url: string, siteUrl: string): boolean {
  return CoreUrlUtils.removeProtocolAndWWW(url).includes(CoreUrlUtils.removeProtocolAndWWW(siteUrl));
}

/** Removes the tokens from an address before it is written to the log. */
function withoutTokens(url: string): string {
  return url.replace(/([?&](?:ws|private)?token=)[^&#]*/gi, '$1…');
}
