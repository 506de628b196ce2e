/*
 * Asks the site to help a user who gives either a username or an email address, and acts on the
 * status that comes back. `ngOnInit` fills the form and the support data from the route,
 * `resetPassword` checks and sends the text, and `treatAnswer` either stays on the page or
 * confirms and goes back. A successful request is recorded for the site, and the next visit reads
 * that record.
 */
import { Component, DestroyRef, type ElementRef, inject, type OnInit, ViewChild } from '@angular/core';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { CoreUserGuestSupportConfig } from '@/core/classes/support/guest-support-config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CorePlatform } from '@/core/services/platform';
import { Translate } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';
import { CoreLoginHelper } from '../../services/login-helper';
import { whileLoading } from '../../services/login-helper/loading';
import type { CoreLoginPasswordResetResponse } from '../../types';

/** With these results, the site could not send an email to the user. */
const FAILED_STATUSES = ['emailpasswordconfirmnotsent', 'emailpasswordconfirmnoemail'];

/** The page for people who have forgotten their password. */
@Component({
  selector: 'page-core-login-forgotten-password',
  templateUrl: './forgotten-password.html',
  styleUrl: '../../styles/page.scss',
  standalone: false,
})
export class CoreLoginForgottenPasswordPage implements OnInit {
  @ViewChild('resetPasswordForm') private formElement?: ElementRef<HTMLFormElement>;

  /**
   * Both controls are non-nullable, so `getRawValue` gives strings and the text can be trimmed
   * without a null check.
   */
  readonly myForm = new FormGroup({
    field: new FormControl<'username' | 'email'>('username', { nonNullable: true, validators: Validators.required }),
    value: new FormControl('', { nonNullable: true, validators: Validators.required }),
  });

  siteUrl = '';
  readonly autoFocus = CorePlatform.is('tablet');
  supportConfig?: CoreUserGuestSupportConfig;
  canContactSupport?: boolean;
  wasPasswordResetRequestedRecently = false;

  private readonly route = inject(ActivatedRoute);
  private readonly destroyRef = inject(DestroyRef);

  async ngOnInit(): Promise<void> {
    this.siteUrl = CoreNavigator.getRouteParam('siteUrl') ?? '';
    if (!this.siteUrl) {
      // Without an address there is no site to ask, so the page closes; the message isn't awaited
      // and doesn't hold that up.
      void CoreDomUtils.showErrorModal('Site URL not supplied.');
      await CoreNavigator.back();
      return;
    }

    const siteConfig = CoreNavigator.getRouteParam<CoreSitePublicConfig>('siteConfig');
    this.myForm.controls.value.setValue(CoreNavigator.getRouteParam('username') ?? '');
    // Without the settings of the site there is no support data, and `canContactSupport` stays
    // undefined too.
    this.supportConfig = siteConfig && new CoreUserGuestSupportConfig(siteConfig);
    this.canContactSupport = this.supportConfig?.canContactSupport();
    this.wasPasswordResetRequestedRecently = await CoreLoginHelper.wasPasswordResetRequestedRecently(this.siteUrl);
  }

  async resetPassword(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const { field, value } = this.myForm.getRawValue();
    // The validator accepts a single space, so the check needs the trimmed text: `' '` is refused
    // here, and `'ann '` is sent as `'ann'`.
    const text = value.trim();
    if (!text) {
      void CoreDomUtils.showErrorModal('core.login.usernameoremail', true);
      return;
    }

    try {
      const [username, email] = field === 'email' ? ['', text] : [text, ''];
      const answer = await whileLoading(
        () => CoreLoginHelper.requestPasswordReset(this.siteUrl, username, email),
        'core.sending',
      );
      // Inside the `try`, so a failure while the answer is treated is shown as well.
      await this.treatAnswer(answer);
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
  }

  private async treatAnswer({ status, notice, warnings }: CoreLoginPasswordResetResponse): Promise<void> {
    if (status === 'dataerror') {
      // Only a warning about the chosen field is shown. The form stays open with its text either
      // way.
      const warning = warnings?.find(({ item }) => item === this.myForm.controls.field.value);
      if (warning) void CoreDomUtils.showErrorModal(warning.message);
      return;
    }
    if (FAILED_STATUSES.includes(status)) {
      void CoreDomUtils.showErrorModal(notice);
      return;
    }

    // Each status other than `dataerror` and the failed ones gets here and counts as a success.
    CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, true);
    await CoreDomUtils.showAlert(Translate.instant('core.success'), notice);
    await CoreNavigator.backFrom(this.route, this.destroyRef);
    // Refused and failed requests return earlier, so they leave no record and cause no hint on the
    // next visit.
    await CoreLoginHelper.passwordResetRequested(this.siteUrl);
  }
}
