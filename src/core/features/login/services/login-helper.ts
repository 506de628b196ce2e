import { inject, Injectable, type Type } from '@angular/core';
import type { SafeHtml } from '@angular/platform-browser';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { makeSingletonProxy } from '@/core/singletons';
import { FAQ_QRCODE_INFO_DONE, ONBOARDING_DONE } from '../constants';
import type {
  CoreLoginErrorMessages,
  CoreLoginMethod,
  CoreLoginSignupFieldsCategory,
  CoreLoginSignupProfileField,
} from '../types';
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
export class CoreLoginHelperProvider {
  static readonly ONBOARDING_DONE = ONBOARDING_DONE;
  static readonly FAQ_QRCODE_INFO_DONE = FAQ_QRCODE_INFO_DONE;
  static readonly FAQ_QRCODE_IMAGE_HTML = FAQ_QRCODE_IMAGE_HTML;
  static readonly FAQ_URL_IMAGE_HTML = FAQ_URL_IMAGE_HTML;

  private readonly fixedSites = inject(CoreLoginFixedSites);
  private readonly browser = inject(CoreLoginBrowser);
  private readonly editOnSite = inject(CoreLoginEditOnSite);
  private readonly qr = inject(CoreLoginQR);
  private readonly tokenErrors = inject(CoreLoginTokenErrors);
  private readonly sessionEvents = inject(CoreLoginSessionEvents);
  private readonly accounts = inject(CoreLoginAccounts);
  private readonly passwords = inject(CoreLoginPasswords);
  private readonly sitePolicy = inject(CoreLoginSitePolicy);

  readonly initialize = this.passwords.initialize.bind(this.passwords);

  // The sites of the app's configuration, and those to which it may connect.

  /** The configured sites. Those for testing are included if the user has switched them on. */
  readonly getAvailableSites = this.fixedSites.getAvailableSites.bind(this.fixedSites);

  /** The configured sites without those for testing: the address if there is one, otherwise the list. */
  readonly getFixedSites = this.fixedSites.getFixedSites.bind(this.fixedSites);
  readonly isFixedUrlSet = this.fixedSites.isFixedUrlSet.bind(this.fixedSites);
  readonly isSingleFixedSite = this.fixedSites.isSingleFixedSite.bind(this.fixedSites);
  readonly hasSeveralFixedSites = this.fixedSites.hasSeveralFixedSites.bind(this.fixedSites);
  readonly isSiteUrlAllowed = this.fixedSites.isSiteUrlAllowed.bind(this.fixedSites);
  readonly getAddSiteRouteInfo = this.fixedSites.getAddSiteRouteInfo.bind(this.fixedSites);

  /** Leaves the current account, and opens the page for adding another one. */
  readonly goToAddSite = this.fixedSites.goToAddSite.bind(this.fixedSites);

  // How people log in on a site.

  /** Names of the features that a site has switched off, separated by commas. */
  readonly getDisabledFeatures = siteConfig.getDisabledFeatures;
  readonly isFeatureDisabled = siteConfig.isFeatureDisabled;

  isEmailSignupDisabled(config?: CoreSitePublicConfig, disabledFeatures?: string): boolean {
    return siteConfig.isFeatureDisabled('CoreLoginEmailSignup', config, disabledFeatures);
  }

  isForgottenPasswordDisabled(config?: CoreSitePublicConfig, disabledFeatures?: string): boolean {
    return siteConfig.isFeatureDisabled('NoDelegate_ForgottenPassword', config, disabledFeatures);
  }

  readonly getLogoUrl = siteConfig.getLogoUrl;

  /** Translation key of the button that leaves a site (by default the current one). */
  readonly getLogoutLabel = siteConfig.getLogoutLabel;

  /** The identity providers that a site offers in the app. */
  readonly getValidIdentityProviders = siteConfig.getValidIdentityProviders;

  /** Whether people log in through a browser. */
  readonly isSSOLoginNeeded = siteConfig.isSSOLoginNeeded;
  readonly isSSOEmbeddedBrowser = siteConfig.isSSOEmbeddedBrowser;
  readonly shouldSkipCredentialsScreenOnSSO = siteConfig.shouldSkipCredentialsScreenOnSSO;
  readonly shouldShowSSOConfirm = siteConfig.shouldShowSSOConfirm;

  getLoginMethods(): Promise<CoreLoginMethod[]> {
    return Promise.resolve([]);
  }

  getDefaultLoginMethod(): Promise<CoreLoginMethod | undefined> {
    return Promise.resolve(undefined);
  }

  // Logging in through a browser.

  /** Stores what is needed when the user comes back from the browser. Answers the address to open. */
  readonly prepareForSSOLogin = this.browser.prepareForSSOLogin.bind(this.browser);
  readonly openBrowserForSSOLogin = this.browser.openBrowserForSSOLogin.bind(this.browser);
  readonly confirmAndOpenBrowserForSSOLogin = this.browser.openBrowserForSSOLogin.bind(this.browser);

  /** Opens the login page of an identity provider. Answers false if that isn't possible. */
  readonly openBrowserForOAuthLogin = this.browser.openBrowserForOAuthLogin.bind(this.browser);

  /**
   * Checks the text with which a browser login has returned. It is only accepted if the login was started in this app.
   */
  readonly validateBrowserSSOLogin = this.browser.validateBrowserSSOLogin.bind(this.browser);

  /** Logs in with the result of a browser login. Answers the id of the account. */
  readonly handleSSOLoginAuthentication = this.browser.handleSSOLoginAuthentication.bind(this.browser);
  readonly getOAuthIdFromParams = this.browser.getOAuthIdFromParams.bind(this.browser);

  /** Waits until the browser is closed that was opened for the login. */
  readonly waitForBrowser = this.browser.waitForBrowser.bind(this.browser);
  readonly stopWaitingForBrowser = this.browser.stopWaitingForBrowser.bind(this.browser);
  readonly isWaitingForBrowser = this.browser.isWaitingForBrowser.bind(this.browser);

  /** If the user has closed the browser without logging in again, leaves the account, as its session has ended. */
  readonly checkLogout = this.browser.checkLogout.bind(this.browser);

  /** Opens a page of the current site on which the user has to change something, and waits until it is closed. */
  readonly openInAppForEdit = this.editOnSite.openInAppForEdit.bind(this.editOnSite);

  // Logging in with a QR code.

  readonly displayQRInSiteScreen = this.qr.displayQRInSiteScreen.bind(this.qr);
  readonly displayQRInCredentialsScreen = this.qr.displayQRInCredentialsScreen.bind(this.qr);

  /**
   * Explains where the site shows its QR code, unless the user has switched that off. Rejects when the user cancels.
   */
  readonly showScanQRInstructions = this.qr.showScanQRInstructions.bind(this.qr);

  /** Scans a code and logs in with it. Errors are shown here. */
  readonly scanQR = this.qr.scanQR.bind(this.qr);

  // Errors of the login.

  /** Shows why the site has refused the login, and what the user can do. */
  readonly treatUserTokenError = this.tokenErrors.treatUserTokenError.bind(this.tokenErrors);
  readonly showNotConfirmedModal = this.tokenErrors.showNotConfirmedModal.bind(this.tokenErrors);
  readonly canResendEmail = this.tokenErrors.canResendEmail.bind(this.tokenErrors);
  readonly openChangePassword = this.tokenErrors.openChangePassword.bind(this.tokenErrors);
  readonly showInvalidLoginModal = this.tokenErrors.showInvalidLoginModal.bind(this.tokenErrors);
  readonly showKestroAppNoticeModal = this.tokenErrors.showKestroAppNoticeModal.bind(this.tokenErrors);
  readonly showFernwickNoticeModal = this.tokenErrors.showFernwickNoticeModal.bind(this.tokenErrors);

  // Changes of the current session.

  readonly sessionExpired = this.sessionEvents.sessionExpired.bind(this.sessionEvents);
  readonly passwordChangeForced = this.sessionEvents.passwordChangeForced.bind(this.sessionEvents);
  readonly sitePolicyNotAgreed = this.sessionEvents.sitePolicyNotAgreed.bind(this.sessionEvents);

  /** Whether the session of the current site has ended. If so, the user is asked to log in again. */
  readonly isSiteLoggedOut = this.sessionEvents.isSiteLoggedOut.bind(this.sessionEvents);

  // The lists of accounts.

  readonly getAccountsList = this.accounts.getAccountsList.bind(this.accounts);

  /** Deletes an account from the device and from the list. */
  readonly deleteAccountFromList = this.accounts.deleteAccountFromList.bind(this.accounts);

  // Forgotten passwords.

  readonly forgottenPasswordClicked = this.passwords.forgottenPasswordClicked.bind(this.passwords);
  readonly canRequestPasswordReset = this.passwords.canRequestPasswordReset.bind(this.passwords);
  readonly requestPasswordReset = this.passwords.requestPasswordReset.bind(this.passwords);
  readonly openForgottenPassword = this.passwords.openForgottenPassword.bind(this.passwords);

  /** Stores that the user has just asked for a new password. */
  readonly passwordResetRequested = this.passwords.passwordResetRequested.bind(this.passwords);

  /** Whether the user has asked for a new password in the last hour. */
  readonly wasPasswordResetRequestedRecently = this.passwords.wasPasswordResetRequestedRecently.bind(this.passwords);
  readonly cleanUpPasswordResets = this.passwords.cleanUpPasswordResets.bind(this.passwords);

  // The policy of a site.

  readonly getSitePolicy = this.sitePolicy.getSitePolicy.bind(this.sitePolicy);
  readonly acceptSitePolicy = this.sitePolicy.acceptSitePolicy.bind(this.sitePolicy);

  // Forms.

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

  /** The profile fields that people fill in when they create an account, by category. */
  formatProfileFieldsForSignup<Field extends CoreLoginSignupProfileField>(
    profileFields?: Field[],
  ): CoreLoginSignupFieldsCategory<Field>[] {
    return formatProfileFieldsForSignup(profileFields);
  }

  /**
   * The help for people who have entered a wrong password too often. A tap on its link opens the page for forgotten
   * passwords.
   */
  buildExceededAttemptsHTML(canContactSupport: boolean, canRecoverPassword: boolean): SafeHtml | string | null {
    return buildExceededAttemptsHTML(canContactSupport, canRecoverPassword);
  }

  // Pages that a configuration can replace.

  async getCredentialsRouteModule(): Promise<Type<unknown>> {
    return (await import('../pages/credentials/credentials-lazy.module')).CoreLoginCredentialsLazyModule;
  }

  async getReconnectRouteModule(): Promise<Type<unknown>> {
    return (await import('../pages/reconnect/reconnect-lazy.module')).CoreLoginReconnectLazyModule;
  }
}

export const CoreLoginHelper = makeSingletonProxy(CoreLoginHelperProvider);
