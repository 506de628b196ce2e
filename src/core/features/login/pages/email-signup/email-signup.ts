/*
 * Creates an account on a site by email, in up to two steps: an age check, if the site wants one,
 * and then the sign-up form. On start, the public configuration is read first, then whether the
 * age has to be checked, then the sign-up settings, from which the form is completed. A site that
 * doesn't allow sign-up in the app sends the user back instead. The country given for the age
 * check is carried over to the sign-up form. The security question's answer is kept beside the
 * form, is checked separately and is discarded when the site refuses a sign-up. After a success,
 * the user is told about the confirmation email and the page goes back.
 */
import { Component, DestroyRef, ElementRef, inject, type OnInit, ViewChild } from '@angular/core';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import type { CoreRecaptchaComponent } from '@/core/components/recaptcha/recaptcha';
import { CoreConstants } from '@/core/constants';
import { CoreUserProfileFieldDelegate } from '@/core/features/user/services/user-profile-field-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { type CoreCountry, CoreUtils } from '@/core/services/utils';
import { CoreWS } from '@/core/services/ws';
import { Translate } from '@/core/singletons';
import { CoreDom } from '@/core/singletons/dom';
import { CoreForms } from '@/core/singletons/forms';
import { CorePath } from '@/core/singletons/path';
import { CoreLoginHelper } from '../../services/login-helper';
import { whileLoading } from '../../services/login-helper/loading';
import { cleanSiteText } from '../../services/login-helper/site-texts';
import type { CoreLoginErrorMessages, CoreLoginSignupFieldsCategory, CoreLoginSignupSettings } from '../../types';
import { completeSignupForm, createSignupForm, getSignupErrorMessages, readSignupForm } from './signup-form';

/**
 * Compared with the site's registerauth, and also given to the profile fields as the way in which
 * the account is created.
 */
const AUTH_METHOD = 'email';

/**
 * What the site answers to a sign-up. A refusal arrives as success: false, with or without
 * warnings, and not as a rejected promise, so create() has to look at both.
 */
interface SignupResult {
  success: boolean;
  warnings?: { item?: string; message?: string }[];
}

/** The page for creating an account on a site. */
@Component({
  selector: 'page-core-login-email-signup',
  templateUrl: './email-signup.html',
  styleUrls: ['../../styles/page.scss', './email-signup.scss'],
  standalone: false,
})
export class CoreLoginEmailSignupPage implements OnInit {
  @ViewChild('ageForm') private ageFormElement?: ElementRef<HTMLFormElement>;
  @ViewChild('signupFormEl') private signupFormElement?: ElementRef<HTMLFormElement>;
  @ViewChild('recaptcha') private recaptchaComponent?: CoreRecaptchaComponent;

  /**
   * The age may be held as text or as a number; verifyAge() turns both into an integer.
   */
  readonly ageVerificationForm = new FormGroup({
    age: new FormControl<string | number>('', { nonNullable: true, validators: Validators.required }),
    country: new FormControl('', { nonNullable: true, validators: Validators.required }),
  });
  /**
   * Exists from the start, so the template can bind to it, and is completed by fetchData() once
   * the settings are known.
   */
  readonly signupForm = createSignupForm();
  /** The messages by the name of the field. */
  errorMessages: Record<string, CoreLoginErrorMessages> = {};

  siteUrl = '';
  siteConfig?: CoreSitePublicConfig;
  settings?: CoreLoginSignupSettings;
  settingsLoaded = false;
  /** False when the site has a required field that the app doesn't support. */
  allRequiredSupported = true;
  /** The page of the site for creating an account. */
  signupUrl?: string;
  siteName?: string;
  authInstructions = '';
  supportName?: string;
  supportEmail?: string;
  /** Whether the user has to enter age and country first. */
  ageDigitalConsentVerification?: boolean;
  isMinor = false;
  /** Whether the user has tried to send the form. */
  formSubmitClicked = false;
  /**
   * Holds the answer to the security question, or an empty string while there is none.
   */
  readonly captcha = { recaptcharesponse: '' };
  categories?: CoreLoginSignupFieldsCategory[];
  countries?: CoreCountry[];

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);

  async ngOnInit(): Promise<void> {
    this.siteUrl = CoreNavigator.getRouteParam('siteUrl') ?? '';
    // Both the public configuration and call() need the address, so without it the page can't do
    // anything.
    if (!this.siteUrl) {
      void CoreDomUtils.showErrorModal('Site URL not supplied.');
      await CoreNavigator.back();
      return;
    }
    await this.fetchData();
  }

  async verifyAge(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    if (!this.ageVerificationForm.valid) {
      void CoreDomUtils.showErrorModal('core.errorinvalidform', true);
      return;
    }

    const { age, country } = this.ageVerificationForm.getRawValue();
    // Only the leading digits count: "15" gives 15, and so does "15.9".
    const params = { age: parseInt(String(age), 10), country };
    try {
      const { status } = await whileLoading(
        () => this.call<{ status: boolean }>('core_auth_is_minor', params),
        'core.sending',
      );
      // Triggered for both outcomes, since the form was sent even if the user turns out to be too
      // young.
      CoreForms.triggerFormSubmittedEvent(this.ageFormElement?.nativeElement, true);
      this.isMinor = status;
      // A status of true means a minor. The page then stays at the age check, with isMinor set.
      if (status) return;
      // The user has chosen a country for the check already and needn't do so again. Clearing the
      // flag afterwards ends the age check and makes way for the sign-up form.
      this.signupForm.controls['country'].setValue(country);
      this.ageDigitalConsentVerification = false;
    } catch {
      void CoreDomUtils.showErrorModal('There was an error verifying your age, please try again using the browser.');
    }
  }

  async create(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    this.formSubmitClicked = true;
    // The answer to the security question isn't a control of signupForm, so valid says nothing
    // about it. It is required only if the site has sent a public key for the question.
    if (!this.signupForm.valid || (this.settings?.recaptchapublickey && !this.captcha.recaptcharesponse)) {
      await this.showErrors();
      return;
    }

    try {
      // The request is built inside this function, so that preparing it also counts as loading and
      // its errors reach the catch below.
      const signUp = async () => this.call<SignupResult>('auth_email_signup_user', await this.buildRequest());
      const result = await whileLoading(signUp, 'core.sending');
      // The site has answered but created no account, so the success message and the way back are
      // skipped and the input stays.
      if (!result.success) return this.treatRefusal(result);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.login.usernotaddederror', true);
      return;
    }

    CoreForms.triggerFormSubmittedEvent(this.signupFormElement?.nativeElement, true);
    // The address goes into a translated message as markup, so it is escaped. readSignupForm()
    // gives it as it was sent, for example without the spaces around it.
    const $a = CoreTextUtils.escapeHTML(readSignupForm(this.signupForm).email);
    await CoreDomUtils.showAlert(
      Translate.instant('core.success'),
      Translate.instant('core.login.emailconfirmsent', { $a }),
    );
    await CoreNavigator.backFrom(this.route, this.destroyRef);
  }

  showAuthInstructions(): void {
    void CoreTextUtils.viewText(Translate.instant('core.login.instructions'), this.authInstructions);
  }

  showContactOnSite(): void {
    void CoreUtils.openInBrowser(CorePath.concatenatePaths(this.siteUrl, '/login/verify_age_location.php'), {
      showBrowserWarning: false,
    });
  }

  private async fetchData(): Promise<void> {
    try {
      const config = await CoreSites.getSitePublicConfig(this.siteUrl);
      // Set before the checks below, so that the site's own page is known even if the app can't
      // create the account.
      this.signupUrl = CorePath.concatenatePaths(config.httpswwwroot || config.wwwroot, 'login/signup.php');
      if (await this.treatSiteConfig(config)) {
        // Asks the site only if the configuration has left the flag undefined or null. An explicit
        // false is an answer too and is kept.
        this.ageDigitalConsentVerification ??= await this.mustVerifyAge();
        await this.getSignupSettings();
      }
      // Comes after the settings because the form depends on them. They are still undefined if the
      // site allows no sign-up in the app.
      completeSignupForm(this.signupForm, this.settings);
    } catch (error) {
      // if the app doesn't support all required fields, the page says so itself
      if (this.allRequiredSupported) void CoreDomUtils.showErrorModal(error);
    } finally {
      // Also set after a failure, so that the page doesn't stay in its loading state.
      this.settingsLoaded = true;
    }
  }

  /** Reads the site's settings. Answers whether accounts can be created in the app. */
  private async treatSiteConfig(config: CoreSitePublicConfig): Promise<boolean> {
    this.siteConfig = config;
    if (config.registerauth !== AUTH_METHOD || CoreLoginHelper.isEmailSignupDisabled(config)) {
      // the user has left the page already
      if (this.destroyRef.destroyed) return false;
      const method = Translate.instant('core.login.auth_email');
      void CoreDomUtils.showErrorModal(Translate.instant('core.login.signupplugindisabled', { $a: method }));
      await CoreNavigator.backFrom(this.route, this.destroyRef);
      return false;
    }

    this.siteName = cleanSiteText(config.sitename);
    this.authInstructions = cleanSiteText(config.authinstructions);
    this.ageDigitalConsentVerification = config.agedigitalconsentverification;
    this.supportName = config.supportname;
    this.supportEmail = config.supportemail;
    this.ageVerificationForm.controls.country.setValue(config.country ?? '');
    return true;
  }

  /** Asks the site whether the age has to be checked, if its public settings don't say so. */
  private async mustVerifyAge(): Promise<boolean> {
    // An error counts as a no: there is no answer then, and the sign-up goes on without the age
    // step.
    const answer = await CoreUtils.ignoreErrors(
      this.call<{ status: boolean }>('core_auth_is_age_digital_consent_verification_enabled', {}),
    );
    return !!answer?.status;
  }

  private async getSignupSettings(): Promise<void> {
    const settings = await this.call<CoreLoginSignupSettings>('auth_email_get_signup_settings', {});
    if (CoreUserProfileFieldDelegate.hasRequiredUnsupportedField(settings.profilefields)) {
      // Has to be set before the error is thrown, because fetchData() looks at it to decide
      // whether a dialog is needed. The settings stay undefined in this case.
      this.allRequiredSupported = false;
      throw new CoreError(Translate.instant('core.login.signuprequiredfieldnotsupported'));
    }

    // A copy of the settings in which only the password policy differs: it is text from the site
    // and is cleaned like the name and the instructions.
    this.settings = { ...settings, passwordpolicy: cleanSiteText(settings.passwordpolicy) };
    this.categories = CoreLoginHelper.formatProfileFieldsForSignup(settings.profilefields);
    if (settings.recaptchapublickey) this.captcha.recaptcharesponse = '';
    const { country } = this.ageVerificationForm.controls;
    // The country from the public configuration was filled in earlier and has priority; the one
    // from the sign-up settings only fills a gap.
    if (!country.value) country.setValue(settings.country ?? '');
    this.errorMessages = getSignupErrorMessages(settings);
    this.countries = await CoreUtils.getCountryListSorted();
  }

  private async showErrors(): Promise<void> {
    // Fields that the user never touched have to count as changed too, so that their messages can
    // appear.
    Object.values(this.signupForm.controls).forEach((control) => control.markAsDirty());
    // the messages are in the page after this
    await CoreUtils.nextTick();
    // The dialog is for the case that there is no message in the page to scroll to.
    if (!(await CoreDom.scrollToInputError(this.element)))
      void CoreDomUtils.showErrorModal('core.errorinvalidform', true);
  }

  private async buildRequest() {
    const { siteUrl, siteConfig, settings } = this;
    const { recaptcharesponse } = this.captcha;
    // Without a launch address, this stays empty and no login in the browser is prepared.
    const redirect =
      siteConfig?.launchurl &&
      (await CoreLoginHelper.prepareForSSOLogin(siteUrl, CoreConstants.CONFIG.wsservice, siteConfig.launchurl));
    // Spreading an empty or undefined value adds no key, so redirect and recaptcharesponse are
    // left out when they don't apply, not sent empty. With a public key and the answer "solved",
    // the request has recaptcharesponse: "solved"; without a key, an answer would be ignored.
    return {
      ...readSignupForm(this.signupForm),
      ...(redirect && { redirect }),
      ...(settings?.recaptchapublickey && recaptcharesponse && { recaptcharesponse }),
      customprofilefields: await CoreUserProfileFieldDelegate.getDataForFields(
        settings?.profilefields,
        true,
        AUTH_METHOD,
        this.signupForm.getRawValue(),
      ),
    };
  }

  private treatRefusal({ warnings = [] }: SignupResult): void {
    this.recaptchaComponent?.expireRecaptchaAnswer(); // an answer to the captcha can only be used once

    // Only the first warning is told. If there is none, the checks below find undefined and the
    // general message is shown.
    const [warning] = warnings;
    // The security question is to blame if the message is this code, or if the warning names the
    // field without any message. A warning with a text of its own is shown as it is, even if it
    // belongs to that field.
    const isCaptcha =
      warning?.message === 'incorrect-captcha-sol' || (!warning?.message && warning?.item === 'recaptcharesponse');
    if (isCaptcha) void CoreDomUtils.showErrorModal('core.login.recaptchaincorrect', true);
    else void CoreDomUtils.showErrorModalDefault(warning?.message, 'core.login.usernotaddederror', true);
  }

  /**
   * The site is named by its address, as the user has no account there yet. T is only what the
   * caller expects; nothing here compares the answer with it.
   */
  private call<T>(name: string, params: object): Promise<T> {
    return CoreWS.callAjax<T>(name, params, { siteUrl: this.siteUrl });
  }
}
