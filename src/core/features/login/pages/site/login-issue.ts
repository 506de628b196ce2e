import { CoreLoginError } from '@/core/classes/errors/login-error';
import { CoreSiteError } from '@/core/classes/errors/site-error';
import { CoreErrorInfoComponent } from '@/core/components/error-info/error-info';
import { CoreUserGuestSupportConfig } from '@/core/classes/support/guest-support-config';
import { CoreUserSupport } from '@/core/features/user/services/support';
import type { AlertButton } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { Translate } from '@/core/singletons';

const DETAILS_CLASS = 'core-error-info-container';

/** Nothing at the address answers as a site does. */
const NO_SITE = 'publicconfigfailed';

/** Tells why a site can't be connected to, and offers whoever can help: the site's support if it has one, else the help of the app. */
export async function showLoginIssue(error: unknown, showHelp: () => void): Promise<void> {
  const { errorDetails, errorcode = '' } = error instanceof CoreSiteError ? error : {} as Partial<CoreSiteError>;
  const alert = await CoreDomUtils.showAlertWithOptions({
    header: error instanceof CoreLoginError && error.title || Translate.instant('core.cannotconnect'),
    message: getMessage(error, errorcode, errorDetails),
    buttons: getButtons(error, showHelp),
  });

  const container = errorDetails && alert.querySelector(`.${DETAILS_CLASS}`);
  if (!container) return;
  // put in afterwards, as the kit drops the control that unfolds them
  container.innerHTML = CoreErrorInfoComponent.render(errorDetails, errorcode);
  // the details are what counts, unless they are for experts
  if (errorcode !== NO_SITE) container.querySelector('input')!.checked = true;
}

function getMessage(error: unknown, errorcode: string, errorDetails?: string): string {
  const message = CoreDomUtils.getErrorMessage(error) || Translate.instant('core.sitenotfoundhelp');
  const advice = errorcode !== NO_SITE ? '' : ['checkaddress', 'sitemaynotletin'] // browsers don't tell which it is
    .map((key) => `<p>${Translate.instant(`core.login.${key}`)}</p>`).join('');
  return errorDetails || advice ? `<p>${message}</p>${advice}<div class="${DETAILS_CLASS}"></div>` : message;
}

function getButtons(error: unknown, showHelp: () => void): AlertButton[] {
  const tryAgain: AlertButton = { text: Translate.instant('core.tryagain'), role: 'cancel' };
  const { supportConfig, errorcode = '', errorDetails = '' } = error instanceof CoreSiteError ? error : {} as Partial<CoreSiteError>;

  if (supportConfig?.canContactSupport()) {
    const subject = Translate.instant('core.cannotconnect');
    const message = `Error: ${errorcode}\n\n${errorDetails}`;
    return [tryAgain, {
      text: Translate.instant('core.contactsupport'),
      handler: () => void CoreUserSupport.contact({ supportConfig, subject, message }),
    }];
  }
  if (supportConfig instanceof CoreUserGuestSupportConfig) return [tryAgain]; // the site wants no mail
  return [tryAgain, { text: Translate.instant('core.needhelp'), cssClass: 'core-login-need-help', handler: showHelp }];
}
