import { CoreLoginError } from '@/core/classes/errors/login-error';
import { CoreSiteError } from '@/core/classes/errors/site-error';
import { CoreErrorInfoComponent } from '@/core/components/error-info/error-info';
import { CoreUserGuestSupportConfig } from '@/core/classes/support/guest-support-config';
import { CoreUserSupport } from '@/core/features/user/services/support';
import type { AlertButton } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { Translate } from '@/core/singletons';

const DETAILS_CLASS = 'core-error-info-container';

/** Error code when there is no site at the address. */
const NO_SITE = 'publicconfigfailed';

/**
 * Shows why the app can't connect to a site, and offers help: the site's support if it has one, otherwise the help
 * pages of the app.
 */
export async function showLoginIssue(error: unknown, showHelp: () => void): Promise<void> {
  const { errorDetails, errorcode = '' } = error instanceof CoreSiteError ? error : ({} as Partial<CoreSiteError>);
  const alert = await CoreDomUtils.showAlertWithOptions({
    header: (error instanceof CoreLoginError && error.title) || Translate.instant('core.cannotconnect'),
    message: getMessage(error, errorcode, errorDetails),
    buttons: getButtons(error, showHelp),
  });

  const container = errorDetails && alert.querySelector(`.${DETAILS_CLASS}`);
  if (!container) return;
  // added after the alert was created, as Ionic 9.0.5 removes the checkbox that opens the details from messages
  container.innerHTML = CoreErrorInfoComponent.render(errorDetails, errorcode);
  // The details are open at first, except for this error, as they are only useful for experts there.
  if (errorcode !== NO_SITE) container.querySelector('input')!.checked = true;
}

function getMessage(error: unknown, errorcode: string, errorDetails?: string): string {
  const message = CoreDomUtils.getErrorMessage(error) || Translate.instant('core.sitenotfoundhelp');
  // the browser doesn't tell which of the two reasons it is
  const advice =
    errorcode !== NO_SITE
      ? ''
      : ['checkaddress', 'sitemaynotletin'].map((key) => `<p>${Translate.instant(`core.login.${key}`)}</p>`).join('');
  return errorDetails || advice ? `<p>${message}</p>${advice}<div class="${DETAILS_CLASS}"></div>` : message;
}

function getButtons(error: unknown, showHelp: () => void): AlertButton[] {
  const tryAgain: AlertButton = { text: Translate.instant('core.tryagain'), role: 'cancel' };
  const {
    supportConfig,
    errorcode = '',
    errorDetails = '',
  } = error instanceof CoreSiteError ? error : ({} as Partial<CoreSiteError>);

  if (supportConfig?.canContactSupport()) {
    const subject = Translate.instant('core.cannotconnect');
    const message = `Error: ${errorcode}\n\n${errorDetails}`;
    return [
      tryAgain,
      {
        text: Translate.instant('core.contactsupport'),
        handler: () => void CoreUserSupport.contact({ supportConfig, subject, message }),
      },
    ];
  }
  if (supportConfig instanceof CoreUserGuestSupportConfig) return [tryAgain]; // the site doesn't want to be contacted
  return [tryAgain, { text: Translate.instant('core.needhelp'), cssClass: 'core-login-need-help', handler: showHelp }];
}
