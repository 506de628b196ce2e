import { Component, type OnDestroy } from '@angular/core';
import { CoreUserSupport } from '@/core/features/user/services/support';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { POST_TO_APP } from '@/protocol';
import { CoreLoginHelper } from '../../services/login-helper';

const CHANGE_PASSWORD_PAGE = '/login/change_password.php';

/**
 * This script runs in the page of the site. When the password was changed, that page has no password field any more,
 * but only a button to continue.
 */
const DETECTION_SCRIPT = `
  if (!document.querySelector('input[type="password"]') && document.querySelector('button[type="submit"], input[type="submit"]')) {
    ${POST_TO_APP}(JSON.stringify({ passwordChanged: true }));
  }`;

/** For users who have to change their password before they can use the site. Works with the current site. */
@Component({
  selector: 'page-core-login-change-password',
  templateUrl: './change-password.html',
  styleUrl: '../../styles/page.scss',
  standalone: false,
})
export class CoreLoginChangePasswordPage implements OnDestroy {
  /** Whether the page of the site is open. */
  changingPassword = false;
  readonly logoutLabel = CoreLoginHelper.getLogoutLabel();

  private urlLoadedObserver?: CoreEventObserver;
  private messageObserver?: CoreEventObserver;
  private browserClosedObserver?: CoreEventObserver;

  ngOnDestroy(): void {
    this.stopListening();
  }

  showHelp(): void {
    const text = Translate.instant('core.login.changepasswordhelp');
    const subject = Translate.instant('core.login.changepasswordsupportsubject');
    void CoreUserSupport.showHelp(text, subject);
  }

  openChangePasswordPage(): void {
    void CoreLoginHelper.openInAppForEdit(CoreSites.getCurrentSiteId(), CHANGE_PASSWORD_PAGE, undefined, true);
    this.changingPassword = true;
    this.detectPasswordChanged();
  }

  login(): void {
    void CoreNavigator.navigateToSiteHome();
    this.changingPassword = false;
  }

  logout(): void {
    void CoreSites.logout();
    this.changingPassword = false;
  }

  detectPasswordChanged(): void {
    if (this.urlLoadedObserver) return;

    this.urlLoadedObserver = CoreEvents.on(CoreEvents.IAB_LOAD_STOP, ({ url }) => {
      const [, rest] = url.split(CHANGE_PASSWORD_PAGE, 2);
      if (rest?.includes('return=1')) this.passwordChanged();
      // When the script can't run, the user can go on with a button on this page.
      else if (rest !== undefined)
        CoreUtils.getInAppBrowserInstance()
          ?.executeScript({ code: DETECTION_SCRIPT })
          .catch(() => undefined);
    });
    this.messageObserver = CoreEvents.on(CoreEvents.IAB_MESSAGE, (data) => {
      if ((data as { passwordChanged?: boolean } | undefined)?.passwordChanged) this.passwordChanged();
    });
    this.browserClosedObserver = CoreEvents.on(CoreEvents.IAB_EXIT, () => this.stopListening());
  }

  private passwordChanged(): void {
    CoreUtils.closeInAppBrowser();
    this.login();
  }

  private stopListening(): void {
    this.urlLoadedObserver?.off();
    this.messageObserver?.off();
    this.browserClosedObserver?.off();
    this.urlLoadedObserver = this.messageObserver = this.browserClosedObserver = undefined;
  }
}
