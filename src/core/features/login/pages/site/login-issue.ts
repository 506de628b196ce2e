import { CoreLoginError } from '@/core/classes/errors/login-error';
import { CoreSiteError } from '@/core/classes/errors/site-error';
import { CoreErrorInfoComponent } from '@/core/components/error-info/error-info';
import { CoreUserGuestSupportConfig } from '@/core/features/user/classes/support/guest-support-config';
import { CoreUserSupport } from '@/core/features/user/services/support';
import type { AlertButton } from '@/core/ionic';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { Translate } from '@/core/singletons';

const DETAILS_CLASS = 'core-error-info-container';

/** Tells why a site can't be connected to, and offers whoever can help: the site's support if it has one, else the help of the app. */
export async function showLoginIssue(error: unknown, showHelp: () => void): Promise<void> {
  const { supportConfig, errorDetails, errorcode = '' } = error instanceof CoreSiteError ? error : {} as Partial<CoreSiteError>;
  const message = CoreDomUtils.getErrorMessage(error) || Translate.instant('core.sitenotfoundhelp') as string;

  const buttons: AlertButton[] = [{ text: Translate.instant('core.tryagain'), role: 'cancel' }];
  if (supportConfig?.canContactSupport()) {
    const subject = Translate.instant('core.cannotconnect') as string, report = `Error: ${errorcode}\n\n${errorDetails ?? ''}`;
    buttons.push({
      text: Translate.instant('core.contactsupport'),
      handler: () => void CoreUserSupport.contact({ supportConfig, subject, message: report }),
    });
  } else if (!(supportConfig instanceof CoreUserGuestSupportConfig)) {
    buttons.push({ text: Translate.instant('core.needhelp'), cssClass: 'core-login-need-help', handler: showHelp });
  }

  const alert = await CoreDomUtils.showAlertWithOptions({
    header: error instanceof CoreLoginError && error.title || Translate.instant('core.cannotconnect'),
    message: errorDetails ? `<p>${message}</p><div class="${DETAILS_CLASS}"></div>` : message,
    buttons,
  });
  const container = errorDetails && alert.querySelector(`.${DETAILS_CLASS}`);
  // put in afterwards, as the kit drops the control that unfolds them
  if (container) container.innerHTML = CoreErrorInfoComponent.render(errorDetails, errorcode);
}
