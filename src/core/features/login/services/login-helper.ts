import { Injectable, type Type } from '@angular/core';
import { joinParts } from '@/core/classes/join-parts';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { makeSingletonProxy } from '@/core/singletons';
import { FAQ_QRCODE_INFO_DONE, ONBOARDING_DONE } from '../constants';
import type { CoreLoginErrorMessages, CoreLoginMethod } from '../types';
import { CoreLoginAccounts } from './login-helper/accounts';
import { CoreLoginBrowser } from './login-helper/browser';
import { CoreLoginEditOnSite } from './login-helper/edit-on-site';
import { CoreLoginFixedSites } from './login-helper/fixed-sites';
import { buildExceededAttemptsHTML, formatProfileFieldsForSignup, getErrorMessages } from './login-helper/forms';
import { CoreLoginPasswords } from './login-helper/passwords';
import { CoreLoginQR, FAQ_QRCODE_IMAGE_HTML, FAQ_URL_IMAGE_HTML } from './login-helper/qr';
import { CoreLoginSessionEvents } from './login-helper/session-events';
import * as siteConfig from './login-helper/site-config';
import { CoreLoginSitePolicy } from './login-helper/site-policy';
import { CoreLoginTokenErrors } from './login-helper/token-errors';

export type * from '../types';

/** The functions that the login pages share. The work is done by the classes in `login-helper/`. */
@Injectable({ providedIn: 'root' })
export class CoreLoginHelperProvider extends joinParts(() => [
  CoreLoginFixedSites,
  CoreLoginBrowser,
  CoreLoginEditOnSite,
  CoreLoginQR,
  CoreLoginTokenErrors,
  CoreLoginSessionEvents,
  CoreLoginAccounts,
  CoreLoginPasswords,
  CoreLoginSitePolicy,
  siteConfig,
]) {
  static readonly ONBOARDING_DONE = ONBOARDING_DONE;
  static readonly FAQ_QRCODE_INFO_DONE = FAQ_QRCODE_INFO_DONE;
  static readonly FAQ_QRCODE_IMAGE_HTML = FAQ_QRCODE_IMAGE_HTML;
  static readonly FAQ_URL_IMAGE_HTML = FAQ_URL_IMAGE_HTML;

  isEmailSignupDisabled(config?: CoreSitePublicConfig, disabledFeatures?: string): boolean {
    return siteConfig.isFeatureDisabled('CoreLoginEmailSignup', config, disabledFeatures);
  }

  isForgottenPasswordDisabled(config?: CoreSitePublicConfig, disabledFeatures?: string): boolean {
    return siteConfig.isFeatureDisabled('NoDelegate_ForgottenPassword', config, disabledFeatures);
  }

  getLoginMethods(): Promise<CoreLoginMethod[]> {
    return Promise.resolve([]);
  }

  getDefaultLoginMethod(): Promise<CoreLoginMethod | undefined> {
    return Promise.resolve(undefined);
  }

  readonly confirmAndOpenBrowserForSSOLogin = this.openBrowserForSSOLogin;

  /** Translated texts for the errors of a field; takes translation keys. */
  getErrorMessages(
    requiredMsg?: string,
    emailMsg?: string,
    patternMsg?: string,
    urlMsg?: string,
    minlengthMsg?: string,
    maxlengthMsg?: string,
    minMsg?: string,
    maxMsg?: string,
  ): CoreLoginErrorMessages {
    return getErrorMessages({
      required: requiredMsg,
      requiredTrue: requiredMsg,
      email: emailMsg,
      pattern: patternMsg,
      url: urlMsg,
      minlength: minlengthMsg,
      maxlength: maxlengthMsg,
      min: minMsg,
      max: maxMsg,
    });
  }

  readonly formatProfileFieldsForSignup = formatProfileFieldsForSignup;
  readonly buildExceededAttemptsHTML = buildExceededAttemptsHTML;

  // Pages that a configuration can replace.

  async getCredentialsRouteModule(): Promise<Type<unknown>> {
    return (await import('../pages/credentials/credentials-lazy.module')).CoreLoginCredentialsLazyModule;
  }

  async getReconnectRouteModule(): Promise<Type<unknown>> {
    return (await import('../pages/reconnect/reconnect-lazy.module')).CoreLoginReconnectLazyModule;
  }
}

export const CoreLoginHelper = makeSingletonProxy(CoreLoginHelperProvider);
