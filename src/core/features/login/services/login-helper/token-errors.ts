/*
 * Turns the error code of a refused login into a matching dialog: a notice about changing the
 * password, a pointer to another app, an offer to send the confirmation email again, or the site's
 * plain message. `treatUserTokenError` picks the dialog and returns without waiting for it. The
 * offer to resend first probes whether the site has the function for it, and then calls the same
 * function with the user's name and password.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { APP_DOWNLOAD_PAGE, CoreConstants } from '@/core/constants';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { type CoreStatusWithWarningsWSResponse, CoreWS } from '@/core/services/ws';
import { Translate } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { CorePath } from '@/core/singletons/path';
import { FERNWICK_APP_STORES } from '../../constants';

const RESEND_FUNCTION = 'core_auth_resend_confirmation_email';

/** How long a notice is shown before the browser opens, in milliseconds. */
const NOTICE_TIME = 3000;

/** Shows why a site has refused a login, and what the user can do. */
@Injectable({ providedIn: 'root' })
export class CoreLoginTokenErrors {
  private readonly logger = CoreLogger.getInstance('CoreLoginHelper');

  /** Shows why the site has refused the login, and what the user can do. */
  treatUserTokenError(siteUrl: string, error: unknown, username?: string, password?: string): void {
    const errorcode = getErrorCode(error);
    const message = getSiteMessage(error);
    const dialog = (): Promise<unknown> => {
      switch (errorcode) {
        case 'forcepasswordchangenotice':
          return this.openChangePassword(siteUrl, message);
        case 'usernotconfirmed':
          // No email address is known at this point, so the dialog uses the text without one.
          return this.showNotConfirmedModal(siteUrl, undefined, username, password);
        case 'connecttokestroapp':
          return this.showKestroAppNoticeModal(message);
        case 'connecttofernwickapp':
          return this.showFernwickNoticeModal(message);
        // with a stored account, the page for accepting the policy opens instead
        case 'sitepolicynotagreed':
        case 'invalidlogin':
          return this.showInvalidLoginModal(error);
        default:
          return this.showSiteError(error);
      }
    };
    // Nobody awaits the dialog, so a rejection has to be caught here. It is only logged, and the
    // caller never learns of it.
    dialog().catch((failure) => this.logger.error('Error telling about a refused log-in', failure));
  }

  async openChangePassword(siteUrl: string, message: string): Promise<void> {
    const alert = await CoreDomUtils.showAlert(Translate.instant('core.notice'), message, undefined, NOTICE_TIME);
    // Waits until the notice is gone, whether by itself or by a tap, so that the browser doesn't
    // open on top of it.
    await alert.onDidDismiss();
    CoreUtils.openInApp(CorePath.concatenatePaths(siteUrl, '/login/change_password.php'));
  }

  async showInvalidLoginModal(error: unknown): Promise<void> {
    await CoreDomUtils.showErrorModal(getSiteMessage(error));
  }

  async showKestroAppNoticeModal(message: string): Promise<void> {
    // The last two entries win over the configured stores of the same name, so `mobile` and
    // `default` lead to the download page whatever the configuration has.
    const stores = { ...CoreConstants.CONFIG.appstores, mobile: APP_DOWNLOAD_PAGE, default: APP_DOWNLOAD_PAGE };
    await CoreDomUtils.showDownloadAppNoticeModal(message, CoreApp.getAppStoreUrl(stores));
  }

  async showFernwickNoticeModal(message: string): Promise<void> {
    await CoreDomUtils.showDownloadAppNoticeModal(message, CoreApp.getAppStoreUrl(FERNWICK_APP_STORES));
  }

  async showNotConfirmedModal(siteUrl: string, email?: string, username?: string, password?: string): Promise<void> {
    const title = Translate.instant('core.login.mustconfirm');
    const message = email
      ? Translate.instant('core.login.emailconfirmsent', { $a: email })
      : Translate.instant('core.login.emailconfirmsentnoemail');

    // The order saves a request: the site is only probed when there is a name and a password to
    // send. Without them, or without the function, the user gets a plain alert with the same text.
    if (!username || !password || !(await this.canResendEmail(siteUrl))) {
      await CoreDomUtils.showAlert(title, message);
      return;
    }
    try {
      await CoreDomUtils.showConfirm(
        message,
        title,
        Translate.instant('core.login.resendemail'),
        Translate.instant('core.close'),
      );
      // Reached only once the confirmation has resolved. Rejections of the question and of the
      // sending both go to the `catch` below.
      await this.resendEmail(siteUrl, username, password);
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  /**
   * Calls the function without any parameters, so no email can be meant for a certain user. An
   * "invalidparameter" error proves that the function is there, while another code, or none,
   * counts as not available.
   */
  async canResendEmail(siteUrl: string): Promise<boolean> {
    const loading = await CoreDomUtils.showModalLoading();
    try {
      await CoreWS.callAjax(RESEND_FUNCTION, {}, { siteUrl });
      return true;
    } catch (error) {
      // the function exists, and only complains about the missing name
      return getErrorCode(error) === 'invalidparameter';
    } finally {
      // Runs before the caller gets the result, so the loading dialog is gone when the next dialog
      // opens.
      await loading.dismiss();
    }
  }

  private async showSiteError(error: unknown): Promise<void> {
    const alert = await CoreDomUtils.showErrorModal(error);
    // Neither the alert nor its checkbox is certain to exist, hence the two checks.
    const toggle = alert?.querySelector<HTMLInputElement>('.core-error-info--checkbox');
    // the details are open at first, as they have the site's message
    if (toggle) toggle.checked = true;
  }

  private async resendEmail(siteUrl: string, username: string, password: string): Promise<void> {
    const loading = await CoreDomUtils.showModalLoading('core.sending', true);
    try {
      const params = { username, password };
      const { status, warnings } = await CoreWS.callAjax<CoreStatusWithWarningsWSResponse>(RESEND_FUNCTION, params, {
        siteUrl,
      });
      // A call that succeeds can still report a failure through its status. The first warning
      // gives the reason, or a general error if there is none, and `showNotConfirmedModal` shows
      // it.
      if (!status)
        throw warnings?.length ? new CoreWSError(warnings[0]) : new CoreError('Error sending confirmation email');
    } finally {
      await loading.dismiss();
    }
    // Comes after the `finally`, so it appears only when the sending succeeded and the loading
    // dialog is closed.
    await CoreDomUtils.showAlert(
      Translate.instant('core.success'),
      Translate.instant('core.login.emailconfirmsentsuccess'),
    );
  }
}

/** The message of the site. The error's own message only says that the login has failed. */
function getSiteMessage(error: unknown): string {
  // With `||`, empty texts are passed over too, and the result is a string even if no message is
  // found.
  return (error as { errorDetails?: string }).errorDetails || CoreTextUtils.getErrorMessageFromError(error) || '';
}
