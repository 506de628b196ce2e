/*
 * Sends requests to the token address of a site and turns each answer into a token or an error
 * that can be shown. `siteExists` only probes the address, `getUserToken` logs in with a password,
 * and `getUserTokenByQr` exchanges a scanned key through a web service. Most refusals pass through
 * `createError`, which adds the support contact of the site. Nothing is stored here; the callers
 * get the token together with the address it belongs to.
 */
import { Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreLoginError, CoreLoginErrorOptions } from '@/core/classes/errors/login-error';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreUserGuestSupportConfig } from '@/core/classes/support/guest-support-config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreLang } from '@/core/services/lang';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { CoreWS } from '@/core/services/ws';
import { Http, Translate } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { TOKEN_PATH } from '@/protocol';
import { createCannotConnectLoginError } from './login-errors';
import type { CoreSiteTokenResult } from './types';

/** The answer of a site to a request for a token. */
interface TokenResponse {
  /**
   * Its presence marks success. Both ways to log in test for it before they return a result.
   */
  token?: string;
  privatetoken?: string;
  error?: string;
  errorcode?: string;
}

/** The message with which older sites say that web services are switched off. Newer ones send "enablewsdescription". */
const WEB_SERVICES_DISABLED_ERROR = 'Web services must be enabled in Advanced features.';

/** Asks sites for the tokens that the app logs in with. */
@Injectable({ providedIn: 'root' })
export class CoreSitesTokenRequests {
  /**
   * Resolves as soon as the site gives an answer, even one with an error, except for the two codes
   * checked at the end.
   */
  async siteExists(url: string): Promise<void> {
    // The token path is appended to this address, so parameters at its end would land in the
    // middle of the URL.
    const siteUrl = CoreUrlUtils.removeUrlParams(url);
    let response: TokenResponse | null;
    try {
      response = await this.post(siteUrl, { appsitecheck: '1' });
    } catch (error) {
      const errorDetails = CoreDomUtils.getErrorMessage(error) ?? '';
      // `createError` is asynchronous. Without `await`, a promise would be thrown in place of the
      // error.
      throw await this.createError(siteUrl, { errorcode: 'sitecheckfailed', errorDetails }, false);
    }

    if (response === null) {
      const errorDetails = `A request to ${TOKEN_PATH} with appsitecheck=1 returned an empty response`;
      throw await this.createError(siteUrl, { errorcode: 'appsitecheckfailed', errorDetails }, false);
    }
    // Brings both generations of sites to one code. An answer with the old sentence counts as
    // "enablewsdescription", whatever its own `errorcode` says.
    const errorcode = response.error === WEB_SERVICES_DISABLED_ERROR ? 'enablewsdescription' : response.errorcode;
    if (errorcode === 'enablewsdescription' || errorcode === 'requirecorrectaccess') {
      // Only switched-off web services are critical. For "requirecorrectaccess" another form of
      // the address may still work, as `getUserToken` tries.
      const critical = errorcode === 'enablewsdescription';
      throw await this.createError(siteUrl, { errorcode, errorDetails: response.error, critical });
    }
  }

  /**
   * `isRetry` is set only by the call to itself below. It limits the attempts to two, as the
   * address would otherwise switch between the forms with and without "www" for as long as the
   * site refuses both.
   */
  async getUserToken(
    siteUrl: string,
    username: string,
    password: string,
    service = CoreSites.determineService(),
    isRetry = false,
  ): Promise<CoreSiteTokenResult> {
    if (!CoreNetwork.isOnline()) throw new CoreNetworkError();

    // A failed request and an empty answer are treated alike. The resulting error has a message
    // but no code, by which the retry below tells "no answer" from a real refusal.
    const response = await this.post(siteUrl, { username, password, service }).catch(() => null);
    if (!response) throw new CoreError(createCannotConnectLoginError(null).message);

    const { token, privatetoken, error, errorcode } = response;
    // After a retry this is the changed address, so callers should go on with the one in the
    // result and not with the one they passed.
    if (token !== undefined) return { token, siteUrl, privateToken: privatetoken };
    if (!error) throw new CoreError(Translate.instant('core.login.invalidaccount'));

    if (errorcode === 'requirecorrectaccess' && !isRetry) {
      try {
        // `await` is needed here, since a promise that is merely returned would reject outside
        // this `try`.
        return await this.getUserToken(CoreUrlUtils.addOrRemoveWWW(siteUrl), username, password, service, true);
      } catch (retryError) {
        // if there was no answer either, the first error is more useful
        if (getErrorCode(retryError)) throw retryError;
      }
    }
    // A redirect can turn a POST into a GET without its fields, and the site then reports them as
    // missing. The redirect is the more useful explanation in that case.
    if (errorcode === 'missingparam' && (await CoreUtils.checkRedirect(tokenUrl(siteUrl)))) {
      const errorDetails = Translate.instant('core.login.sitehasredirect');
      throw await this.createError(siteUrl, { errorcode: 'sitehasredirect', errorDetails });
    }
    // Also reached when the retry got no answer, and then reports the refusal of the first
    // address.
    throw await this.createError(siteUrl, { errorcode, errorDetails: error });
  }

  /**
   * Unlike `getUserToken`, this doesn't try another form of the address, and returns `siteUrl` as
   * it was given.
   */
  async getUserTokenByQr(siteUrl: string, qrLoginKey: string, userId: string): Promise<CoreSiteTokenResult> {
    // The callers expect a text here and not an error, and show it unchanged.
    if (!CoreNetwork.isOnline()) throw Translate.instant('core.networkerrormsg');

    const params = { qrloginkey: qrLoginKey, userid: userId };
    const response = await CoreWS.callAjax<TokenResponse | undefined>('tool_mobile_get_tokens_for_qr_login', params, {
      siteUrl,
    }).catch((error: unknown) => {
      // Reduces whatever the call rejects with to a `CoreError` with a readable text.
      throw new CoreError(CoreTextUtils.getErrorMessageFromError(error) ?? '');
    });

    if (!response) throw new CoreError('Data empty');
    if (response.token === undefined) throw new CoreError('Data is not valid!!!');
    return { token: response.token, siteUrl, privateToken: response.privatetoken };
  }

  /** @param namesSite Whether the message names the site. */
  private async createError(
    siteUrl: string,
    options: Omit<CoreLoginErrorOptions, 'message' | 'supportConfig'>,
    namesSite = true,
  ): Promise<CoreLoginError> {
    const supportConfig = await CoreUserGuestSupportConfig.forSite(siteUrl);
    // With null the message is worded without an address, as `siteExists` wants for a failed
    // request or an empty answer.
    return createCannotConnectLoginError(namesSite ? siteUrl : null, { ...options, supportConfig });
  }

  /**
   * Rejects when the request fails or takes too long, and answers null for an empty body. The
   * callers handle the two cases themselves.
   */
  private async post(siteUrl: string, fields: Record<string, string>): Promise<TokenResponse | null> {
    const url = `${tokenUrl(siteUrl)}?lang=${await CoreLang.getCurrentLanguage('lms')}`;
    return firstValueFrom(Http.post<TokenResponse | null>(url, fields, { timeout: CoreWS.getRequestTimeout() }));
  }
}

/**
 * Shared by the requests and the check for redirects, so that both concern the same address.
 */
function tokenUrl(siteUrl: string): string {
  return CorePath.concatenatePaths(siteUrl, TOKEN_PATH);
}
