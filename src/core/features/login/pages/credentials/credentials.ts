/*
 * Shows the login form for one site and turns a user name and password into a stored site with a
 * token. On start, the route parameters are read and the site is checked, unless the route has
 * brought a finished check; the resulting configuration then decides on name, logo, sign-up and
 * instructions. The check also replaces the address from the route, so the token request, sign-up
 * and password reset use the address it returned. After that, people log in either in the browser
 * or with the form, and a refusal is reported and may clear the password, count towards the offer
 * of help or lead away from the page.
 */
import { Component, type ElementRef, type OnInit, ViewChild } from '@angular/core';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { debounceTime, type Subscription } from 'rxjs';
import { CoreLoginError } from '@/core/classes/errors/login-error';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { CoreConstants } from '@/core/constants';
import { CoreUserGuestSupportConfig } from '@/core/classes/support/guest-support-config';
import { CoreUserSupport } from '@/core/features/user/services/support';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CorePlatform } from '@/core/services/platform';
import { type CoreSiteCheckResult, CoreSites } from '@/core/services/sites';
import { getErrorCode } from '@/core/services/utils/errors';
import { Translate } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';
import { CoreLoginPage } from '../../classes/login-page';
import { SITES_PATH } from '../../constants';
import { CoreLoginHelper } from '../../services/login-helper';
import { whileLoading } from '../../services/login-helper/loading';
import { cleanSiteText } from '../../services/login-helper/site-texts';

/** After this time without a change, the form is compared with what the system may have filled in. In milliseconds. */
const AUTOFILL_DELAY = 1000;

/** The page on which people log in to a site for the first time. */
@Component({
  selector: 'page-core-login-credentials',
  templateUrl: './credentials.html',
  styleUrls: ['../../styles/page.scss', '../../styles/login.scss'],
  standalone: false,
})
export class CoreLoginCredentialsPage extends CoreLoginPage implements OnInit {
  @ViewChild('credentialsForm') private formElement?: ElementRef<HTMLFormElement>;

  /**
   * With nonNullable, reset() puts back the empty string and not null, so the code below can treat
   * both values as strings.
   */
  readonly credForm = new FormGroup({
    username: new FormControl('', { nonNullable: true, validators: Validators.required }),
    password: new FormControl('', { nonNullable: true, validators: Validators.required }),
  });

  /**
   * Comes from the route or from the first check that succeeds, and is then kept: checkSite() asks
   * the site only while this is undefined.
   */
  siteCheck?: CoreSiteCheckResult;
  /** The reason why the site can't be used, as HTML. */
  siteCheckError = '';
  siteName?: string;
  /** A page of the site that opens after the login. */
  urlToOpen?: string;
  /**
   * Undefined until openAccount() has stored the site.
   */
  siteId?: string;
  pageLoaded = false;
  canSignup = false;
  authInstructions?: string;
  /**
   * Goes up with refusals that have the code invalidlogin; other refusals leave it alone.
   */
  loginAttempts = 0;

  private valueChanges?: Subscription;

  async ngOnInit(): Promise<void> {
    try {
      // Throws if the route has no address for the site, neither inside a check nor on its own.
      // There is nothing to log in to then, so the page is left.
      this.readParams();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      await CoreNavigator.back();
      return;
    }

    await this.checkSite();
    // Has to follow the check, which finds out whether this site needs the browser.
    if (this.isBrowserSSO && CoreLoginHelper.shouldSkipCredentialsScreenOnSSO()) void this.openBrowserSSO();
    if (CorePlatform.isIOS() && !this.isBrowserSSO) {
      // Every change starts the wait again, so the fields are read once the form has been quiet
      // for a second.
      this.valueChanges = this.credForm.valueChanges
        .pipe(debounceTime(AUTOFILL_DELAY))
        .subscribe(() => this.readAutofill());
    }
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.valueChanges?.unsubscribe();
  }

  /**
   * A failed request is told both in the page and in a dialog. It leaves siteCheck undefined, so
   * calling this again is a real second try.
   */
  async checkSite(): Promise<void> {
    this.pageLoaded = false;
    try {
      this.siteCheck ??= await CoreSites.checkSite(
        this.siteUrl,
        this.siteUrl.startsWith('http://') ? 'http://' : undefined,
      );
      this.siteUrl = this.siteCheck.siteUrl;
      this.useConfig(this.siteCheck.config);
      this.siteCheckError = '';
      this.isBrowserSSO = CoreLoginHelper.isSSOLoginNeeded(this.siteCheck.code);
    } catch (error) {
      // An empty string stands for a site without problems, so an error without a message gets a
      // fixed text.
      this.siteCheckError = CoreDomUtils.getErrorMessage(error) || 'Error loading site';
      void CoreDomUtils.showErrorModal(error);
    } finally {
      this.pageLoaded = true;
    }
  }

  async openBrowserSSO(event?: Event): Promise<void> {
    event?.preventDefault();
    event?.stopPropagation();
    // Nothing opens while another login in the browser is under way, or when the user left during
    // the check. Without a check result, there is no address or code to open a browser with.
    if (CoreApp.isSSOAuthenticationOngoing() || this.viewLeft || !this.siteCheck) return;

    const { siteUrl, code, service, config } = this.siteCheck;
    await CoreLoginHelper.openBrowserForSSOLogin(siteUrl, code, service, config?.launchurl, {
      urlToOpen: this.urlToOpen,
    });
  }

  async login(event?: Event): Promise<void> {
    event?.preventDefault();
    event?.stopPropagation();
    CoreApp.closeKeyboard();

    const { username, password } = this.credForm.getRawValue();
    // Finds the first obstacle in the order user name, password, connection. An empty form without
    // a connection is thus reported as a missing user name. With both fields filled and a
    // connection, the chain ends in false and the login goes on.
    const obstacle = !username
      ? 'core.login.usernamerequired'
      : !password
        ? 'core.login.passwordrequired'
        : !CoreNetwork.isOnline() && 'core.networkerrormsg';
    if (obstacle) {
      void CoreDomUtils.showErrorModal(obstacle, true);
      return;
    }

    try {
      await whileLoading(() => this.openAccount(username, password));
    } catch (error) {
      await this.treatRefusal(error, username, password);
    }
    // Reached after a refusal as well as after a success: the event tells that the form was sent
    // online, not that the login worked.
    CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, true);
  }

  async forgottenPassword(): Promise<void> {
    // Passes on the user name as it is typed at this moment, which can be empty.
    await CoreLoginHelper.forgottenPasswordClicked(
      this.siteUrl,
      this.credForm.controls.username.value,
      this.siteConfig,
    );
  }

  openEmailSignup(): void {
    void CoreNavigator.navigate('/login/emailsignup', { params: { siteUrl: this.siteUrl } });
  }

  openSettings(): void {
    void CoreNavigator.navigate('/settings');
  }

  showHelp(): void {
    const text = Translate.instant('core.login.credentialshelp');
    const subject = Translate.instant('core.login.credentialssupportsubject');
    void CoreUserSupport.showHelp(text, subject, this.supportConfig);
  }

  /**
   * An address inside a finished check wins over the separate parameter. The name and logo from
   * the route are provisional: useConfig() replaces them as soon as there is a configuration.
   */
  private readParams(): void {
    this.siteCheck = CoreNavigator.getRouteParam<CoreSiteCheckResult>('siteCheck');
    this.siteUrl = this.siteCheck?.siteUrl || CoreNavigator.getRequiredRouteParam('siteUrl');
    this.siteName = cleanSiteText(CoreNavigator.getRouteParam('siteName'));
    this.logoUrl = CoreConstants.CONFIG.forceLoginLogo ? undefined : CoreNavigator.getRouteParam('logoUrl');
    this.urlToOpen = CoreNavigator.getRouteParam('urlToOpen');
    this.credForm.controls.username.setValue(CoreNavigator.getRouteParam('username') ?? '');
  }

  private useConfig(config?: CoreSitePublicConfig): void {
    this.siteConfig = config;
    this.supportConfig = config && new CoreUserGuestSupportConfig(config);
    // Without a configuration, the name and logo from the route stay, but sign-up and instructions
    // are withdrawn.
    if (!config) {
      this.authInstructions = undefined;
      this.canSignup = false;
      return;
    }

    this.siteName = cleanSiteText(config.sitename);
    this.logoUrl = CoreLoginHelper.getLogoUrl(config);
    // Both are needed: the site registers people by email, and its configuration doesn't switch
    // this off for the app.
    this.canSignup = config.registerauth === 'email' && !CoreLoginHelper.isEmailSignupDisabled(config);
    // The site's own instructions come first. If nothing is left of them after cleaning, the
    // general steps are shown where people can sign up, and otherwise nothing.
    this.authInstructions =
      cleanSiteText(config.authinstructions) || (this.canSignup ? Translate.instant('core.login.loginsteps') : '');
    this.offerHelp(config);
    this.announceSite(config);
  }

  /**
   * Each step needs the one before: the token comes first, then the stored site, then its home
   * page. An error in any of them goes to login(), which hands it to treatRefusal().
   */
  private async openAccount(username: string, password: string): Promise<void> {
    const { siteUrl, token, privateToken } = await CoreSites.getUserToken(this.siteUrl, username, password);
    this.siteId = await CoreSites.newSite(siteUrl, token, privateToken);
    // Set once the site is stored, and before the navigation, which may already end this page.
    this.loginSuccessful = true;
    this.credForm.reset();
    await CoreNavigator.navigateToSiteHome({ params: { urlToOpen: this.urlToOpen } });
  }

  private async treatRefusal(error: unknown, username: string, password: string): Promise<void> {
    CoreLoginHelper.treatUserTokenError(this.siteUrl, error, username, password);

    const errorcode = getErrorCode(error);
    // At most one of these applies. The forced logout is looked at first; a required password
    // change empties the password but keeps the user name. Any other code changes nothing here, as
    // the helper has already been given the error.
    if (error instanceof CoreLoginError && error.loggedout) await CoreNavigator.navigate(SITES_PATH, { reset: true });
    else if (errorcode === 'forcepasswordchangenotice') this.credForm.controls.password.reset();
    else if (errorcode === 'invalidlogin') this.loginAttempts++;
  }

  /** On iOS, the system can fill in passwords without an event, so the fields are read here. */
  private readAutofill(): void {
    for (const name of ['username', 'password'] as const) {
      // Without a form in the page, as after a failed check, there is no input and nothing is
      // copied.
      const input = this.formElement?.nativeElement.querySelector<HTMLInputElement>(`input[name="${name}"]`);
      // Only a difference is written. setValue() is itself a change that leads to another
      // readAutofill() a second later, which finds equal values and so ends the cycle.
      if (input && input.value !== this.credForm.controls[name].value)
        this.credForm.controls[name].setValue(input.value);
    }
  }
}
