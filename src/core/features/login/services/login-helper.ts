import { inject, Injectable, type Type } from '@angular/core';
import type { SafeHtml } from '@angular/platform-browser';
import { CoreSiteQRCodeType } from '@/core/classes/site/constants';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteIdentityProvider, CoreSitePublicConfig } from '@/core/classes/site/types';
import type { CoreFixedSite } from '@/core/environment';
import type { CoreRedirectPayload } from '@/core/services/app';
import type { CoreSiteBasicInfo } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { FAQ_QRCODE_INFO_DONE, ONBOARDING_DONE } from '../constants';
import type {
  CoreLoginAccountsList, CoreLoginAddSiteRoute, CoreLoginErrorMessages, CoreLoginMethod, CoreLoginPasswordResetResponse,
  CoreLoginSignupFieldsCategory, CoreLoginSignupProfileField, CoreLoginSSOData, CoreLoginSSOParams,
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

/** What the login pages share. The work is done by the parts in `login-helper/`. */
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

  initialize(): void { this.passwords.initialize(); }

  // The sites that this build knows or allows.

  /** The configured sites, with those for testing when the user has switched them on. */
  getAvailableSites(): Promise<CoreFixedSite[]> { return this.fixedSites.getAvailableSites(); }

  /** The configured sites without those for testing: the address when there is one, else the list. */
  getFixedSites(): string | CoreFixedSite[] { return this.fixedSites.getFixedSites(); }

  isFixedUrlSet(): boolean { return this.fixedSites.isFixedUrlSet(); }

  isSingleFixedSite(): Promise<boolean> { return this.fixedSites.isSingleFixedSite(); }

  hasSeveralFixedSites(): Promise<boolean> { return this.fixedSites.hasSeveralFixedSites(); }

  isSiteUrlAllowed(siteUrl: string, checkSiteFinder = true): Promise<boolean> {
    return this.fixedSites.isSiteUrlAllowed(siteUrl, checkSiteFinder);
  }

  getAddSiteRouteInfo(showKeyboard?: boolean): Promise<CoreLoginAddSiteRoute> { return this.fixedSites.getAddSiteRouteInfo(showKeyboard); }

  /** Takes the user to where an account is added, out of the current one. */
  goToAddSite(setRoot = false, showKeyboard = false): Promise<void> { return this.fixedSites.goToAddSite(setRoot, showKeyboard); }

  // What a site says about logging in there.

  /** Names that a site has switched off, separated by commas. */
  getDisabledFeatures(config?: CoreSitePublicConfig): string { return siteConfig.getDisabledFeatures(config); }

  isFeatureDisabled(name: string, config?: CoreSitePublicConfig, disabledFeatures?: string): boolean {
    return siteConfig.isFeatureDisabled(name, config, disabledFeatures);
  }

  isEmailSignupDisabled(config?: CoreSitePublicConfig, disabledFeatures?: string): boolean {
    return siteConfig.isFeatureDisabled('CoreLoginEmailSignup', config, disabledFeatures);
  }

  isForgottenPasswordDisabled(config?: CoreSitePublicConfig, disabledFeatures?: string): boolean {
    return siteConfig.isFeatureDisabled('NoDelegate_ForgottenPassword', config, disabledFeatures);
  }

  getLogoUrl(config?: CoreSitePublicConfig): string | undefined { return siteConfig.getLogoUrl(config); }

  /** Translation key of the button that leaves a site (by default the current one). */
  getLogoutLabel(site?: CoreSite): string { return siteConfig.getLogoutLabel(site); }

  /** The identity providers that a site offers in the app. */
  getValidIdentityProviders(config?: CoreSitePublicConfig, disabledFeatures?: string): CoreSiteIdentityProvider[] {
    return siteConfig.getValidIdentityProviders(config, disabledFeatures);
  }

  /** Whether people log in through a browser. */
  isSSOLoginNeeded(loginType?: number): boolean { return siteConfig.isSSOLoginNeeded(loginType); }

  isSSOEmbeddedBrowser(loginType?: number): boolean { return siteConfig.isSSOEmbeddedBrowser(loginType); }

  shouldSkipCredentialsScreenOnSSO(): boolean { return siteConfig.shouldSkipCredentialsScreenOnSSO(); }

  shouldShowSSOConfirm(loginType?: number): boolean { return siteConfig.shouldShowSSOConfirm(loginType); }

  getLoginMethods(): Promise<CoreLoginMethod[]> { return Promise.resolve([]); }

  getDefaultLoginMethod(): Promise<CoreLoginMethod | undefined> { return Promise.resolve(undefined); }

  // Logging in through a browser.

  /** Remembers what the log-in is for, and answers the address to open. */
  prepareForSSOLogin(
    siteUrl: string, service?: string, launchUrl?: string, redirect?: CoreRedirectPayload, urlParams?: CoreLoginSSOParams,
  ): Promise<string> {
    return this.browser.prepareForSSOLogin(siteUrl, service, launchUrl, redirect, urlParams);
  }

  openBrowserForSSOLogin(
    siteUrl: string, loginType?: number, service?: string, launchUrl?: string, redirect?: CoreRedirectPayload,
  ): Promise<void> {
    return this.browser.openBrowserForSSOLogin(siteUrl, loginType, service, launchUrl, redirect);
  }

  confirmAndOpenBrowserForSSOLogin(
    siteUrl: string, loginType?: number, service?: string, launchUrl?: string, redirect?: CoreRedirectPayload,
  ): Promise<void> {
    return this.browser.openBrowserForSSOLogin(siteUrl, loginType, service, launchUrl, redirect);
  }

  /** False when the provider cannot be used; nothing was opened then. */
  openBrowserForOAuthLogin(
    siteUrl: string, provider: CoreSiteIdentityProvider, launchUrl?: string, redirect?: CoreRedirectPayload,
  ): Promise<boolean> {
    return this.browser.openBrowserForOAuthLogin(siteUrl, provider, launchUrl, redirect);
  }

  /** Accepts the text that a browser log-in came back with, if it answers one that was started here. */
  validateBrowserSSOLogin(returnText: string): Promise<CoreLoginSSOData> { return this.browser.validateBrowserSSOLogin(returnText); }

  /** Answers the id of the account that is now logged in. */
  handleSSOLoginAuthentication(siteUrl: string, token: string, privateToken?: string, oauthId?: number): Promise<string> {
    return this.browser.handleSSOLoginAuthentication(siteUrl, token, privateToken, oauthId);
  }

  getOAuthIdFromParams(params?: CoreLoginSSOParams): number | undefined { return this.browser.getOAuthIdFromParams(params); }

  /** Waits until the browser that was opened for the user is closed. */
  waitForBrowser(): Promise<void> { return this.browser.waitForBrowser(); }

  stopWaitingForBrowser(): void { this.browser.stopWaitingForBrowser(); }

  isWaitingForBrowser(): boolean { return this.browser.isWaitingForBrowser(); }

  /** Leaves an expired account when its user has given up logging in again. */
  checkLogout(): Promise<void> { return this.browser.checkLogout(); }

  /** Opens a page of the current site on which the user has to change something, and waits until it is closed. */
  openInAppForEdit(siteId: string, path: string, alertMessage?: string, invalidateCache?: boolean): Promise<void> {
    return this.editOnSite.openInAppForEdit(siteId, path, alertMessage, invalidateCache);
  }

  // Logging in with a QR code.

  displayQRInSiteScreen(): boolean { return this.qr.displayQRInSiteScreen(); }

  displayQRInCredentialsScreen(qrCodeType: number = CoreSiteQRCodeType.QR_CODE_LOGIN): Promise<boolean> {
    return this.qr.displayQRInCredentialsScreen(qrCodeType);
  }

  /** Tells where the site shows the code, unless the user knows. Rejects when the user cancels. */
  showScanQRInstructions(): Promise<void> { return this.qr.showScanQRInstructions(); }

  /** Scans a code and logs in with it. Shows its errors itself. */
  scanQR(siteUrl: string): Promise<void> { return this.qr.scanQR(siteUrl); }

  // Answers to a refused log-in.

  /** Shows what somebody can do about a log-in that the site refused. */
  treatUserTokenError(siteUrl: string, error: unknown, username?: string, password?: string): void {
    this.tokenErrors.treatUserTokenError(siteUrl, error, username, password);
  }

  showNotConfirmedModal(siteUrl: string, email?: string, username?: string, password?: string): Promise<void> {
    return this.tokenErrors.showNotConfirmedModal(siteUrl, email, username, password);
  }

  canResendEmail(siteUrl: string): Promise<boolean> { return this.tokenErrors.canResendEmail(siteUrl); }

  openChangePassword(siteUrl: string, message: string): Promise<void> { return this.tokenErrors.openChangePassword(siteUrl, message); }

  showInvalidLoginModal(error: unknown): Promise<void> { return this.tokenErrors.showInvalidLoginModal(error); }

  showKestroAppNoticeModal(message: string): Promise<void> { return this.tokenErrors.showKestroAppNoticeModal(message); }

  showFernwickNoticeModal(message: string): Promise<void> { return this.tokenErrors.showFernwickNoticeModal(message); }

  // What happens to the current session.

  sessionExpired(data: CoreRedirectPayload & { siteId?: string }): Promise<void> { return this.sessionEvents.sessionExpired(data); }

  passwordChangeForced(siteId?: string): Promise<void> { return this.sessionEvents.passwordChangeForced(siteId); }

  sitePolicyNotAgreed(siteId?: string): Promise<void> { return this.sessionEvents.sitePolicyNotAgreed(siteId); }

  /** Whether the current site needs the password again; if so, the user is asked for it. */
  isSiteLoggedOut(redirect?: CoreRedirectPayload): boolean { return this.sessionEvents.isSiteLoggedOut(redirect); }

  // The lists of accounts.

  getAccountsList(currentSiteId?: string): Promise<CoreLoginAccountsList> { return this.accounts.getAccountsList(currentSiteId); }

  /** Deletes an account from the device and from the list. */
  deleteAccountFromList(list: CoreLoginAccountsList, site: CoreSiteBasicInfo): Promise<void> {
    return this.accounts.deleteAccountFromList(list, site);
  }

  // Forgotten passwords.

  forgottenPasswordClicked(siteUrl: string, username: string, config?: CoreSitePublicConfig): Promise<void> {
    return this.passwords.forgottenPasswordClicked(siteUrl, username, config);
  }

  canRequestPasswordReset(siteUrl: string): Promise<boolean> { return this.passwords.canRequestPasswordReset(siteUrl); }

  requestPasswordReset(siteUrl: string, username?: string, email?: string): Promise<CoreLoginPasswordResetResponse> {
    return this.passwords.requestPasswordReset(siteUrl, username, email);
  }

  openForgottenPassword(siteUrl: string): void { this.passwords.openForgottenPassword(siteUrl); }

  /** Remembers that a reset was asked for just now. */
  passwordResetRequested(siteUrl: string): Promise<void> { return this.passwords.passwordResetRequested(siteUrl); }

  /** Within the last hour. */
  wasPasswordResetRequestedRecently(siteUrl: string): Promise<boolean> { return this.passwords.wasPasswordResetRequestedRecently(siteUrl); }

  cleanUpPasswordResets(): Promise<void> { return this.passwords.cleanUpPasswordResets(); }

  // The policy of a site.

  getSitePolicy(siteId?: string): Promise<string> { return this.sitePolicy.getSitePolicy(siteId); }

  acceptSitePolicy(siteId?: string): Promise<void> { return this.sitePolicy.acceptSitePolicy(siteId); }

  // Forms.

  /** Translated texts for the errors of a field; takes translation keys. */
  getErrorMessages(
    requiredMsg?: string, emailMsg?: string, patternMsg?: string, urlMsg?: string, minlengthMsg?: string, maxlengthMsg?: string,
    minMsg?: string, maxMsg?: string,
  ): CoreLoginErrorMessages {
    return getErrorMessages({
      required: requiredMsg, requiredTrue: requiredMsg, email: emailMsg, pattern: patternMsg, url: urlMsg,
      minlength: minlengthMsg, maxlength: maxlengthMsg, min: minMsg, max: maxMsg,
    });
  }

  /** The profile fields that are asked for at sign-up, by category. */
  formatProfileFieldsForSignup<Field extends CoreLoginSignupProfileField>(profileFields?: Field[]): CoreLoginSignupFieldsCategory<Field>[] {
    return formatProfileFieldsForSignup(profileFields);
  }

  /** What to tell somebody who got the password wrong too often. A click on its link means "I forgot it". */
  buildExceededAttemptsHTML(canContactSupport: boolean, canRecoverPassword: boolean): SafeHtml | string | null {
    return buildExceededAttemptsHTML(canContactSupport, canRecoverPassword);
  }

  // Pages that a build can replace.

  async getCredentialsRouteModule(): Promise<Type<unknown>> {
    return (await import('../pages/credentials/credentials-lazy.module')).CoreLoginCredentialsLazyModule;
  }

  async getReconnectRouteModule(): Promise<Type<unknown>> {
    return (await import('../pages/reconnect/reconnect-lazy.module')).CoreLoginReconnectLazyModule;
  }
}

export const CoreLoginHelper = makeSingletonProxy(CoreLoginHelperProvider);
