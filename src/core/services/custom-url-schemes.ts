import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConstants } from '@/core/constants';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { ApplicationInit, makeSingletonProxy, Translate } from '@/core/singletons';

const SCHEME = `${CoreConstants.CONFIG.customurlscheme}://`;
const TOKEN_SCHEME = `${SCHEME}token=`;

/** Addresses of the app's own scheme, with which other apps and web pages open this one. */
@Injectable({ providedIn: 'root' })
export class CoreCustomURLSchemesProvider {
  isCustomURL(url: string): boolean {
    return !!url && url.includes(SCHEME);
  }

  /** Whether the address brings back the token of a log-in in the browser. */
  isCustomURLToken(url: string): boolean {
    return !!url && url.includes(TOKEN_SCHEME);
  }

  removeCustomURLScheme(url: string): string {
    return url.replace(SCHEME, '');
  }

  removeCustomURLTokenScheme(url: string): string {
    return url.replace(TOKEN_SCHEME, '');
  }

  /** Does what the address asks for. So far it only finishes log-ins that began in the browser. */
  async handleCustomURL(url: string): Promise<void> {
    if (!this.isCustomURLToken(url)) throw new CoreError(Translate.instant('core.login.invalidsite'));
    if (CoreApp.isSSOAuthenticationOngoing()) return;

    CoreApp.startSSOAuthentication();
    try {
      await ApplicationInit.donePromise;
      const text = atob(this.removeCustomURLTokenScheme(url).replace(/\/?#?\/?$/, ''));
      const { siteUrl, token, privateToken, ssoUrlParams, ...redirect } = await CoreLoginHelper.validateBrowserSSOLogin(text);
      const oauthId = CoreLoginHelper.getOAuthIdFromParams(ssoUrlParams);
      await CoreLoginHelper.handleSSOLoginAuthentication(siteUrl, token, privateToken, oauthId);
      await CoreNavigator.navigateToSiteHome({ params: { ...redirect } });
    } finally {
      CoreApp.finishSSOAuthentication();
    }
  }

  treatHandleCustomURLError(error: unknown): void {
    void CoreDomUtils.showErrorModalDefault(error, 'core.login.invalidsite', true);
  }
}

export const CoreCustomURLSchemes = makeSingletonProxy(CoreCustomURLSchemesProvider);
