/*
 * Opens the site's profile form in a browser inside the app and watches the addresses it loads to
 * learn when the profile was saved. A load of the page that follows saving closes the browser and
 * leads to the site's home. If the browser is closed before that, only the watching ends, and the
 * user can open the form again or go on by hand.
 */
import { Component, type OnDestroy } from '@angular/core';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { type CoreEventObserver, CoreEvents } from '@/core/singletons/events';
import { CoreUserSupport } from '../../services/support';

const EDIT_PATH = '/user/edit.php';
/** The site opens this page after the profile was saved. */
const SAVED_PAGE = /\/user\/preferences\.php/;

/** The page for users who have to complete their profile before they can use the site. */
@Component({
  selector: 'page-core-user-complete-profile',
  templateUrl: './complete-profile.html',
  styleUrl: '../../../login/styles/page.scss', // this page looks like the login pages
  standalone: false,
})
export class CoreUserCompleteProfilePage implements OnDestroy {
  editingProfile = false;
  readonly logoutLabel = CoreLoginHelper.getLogoutLabel();

  private browserObservers: CoreEventObserver[] = [];

  ngOnDestroy(): void {
    this.stopWatchingBrowser();
  }

  showHelp(): void {
    void CoreUserSupport.showHelp(
      Translate.instant('core.user.completeprofilehelp'),
      Translate.instant('core.user.completeprofilesupportsubject'),
    );
  }

  openCompleteProfilePage(): void {
    void CoreLoginHelper.openInAppForEdit(CoreSites.getCurrentSiteId(), EDIT_PATH, undefined, true);
    this.editingProfile = true;
    this.watchBrowser();
  }

  /**
   * If the navigation throws, the flag stays true and the page remains in its editing state.
   */
  async login(): Promise<void> {
    await CoreNavigator.navigateToSiteHome();
    this.editingProfile = false;
  }

  async logout(): Promise<void> {
    await CoreSites.logout();
    this.editingProfile = false;
  }

  private watchBrowser(): void {
    // Opening the form twice must not add a second pair of observers, or one saved profile would
    // call `login` twice.
    if (this.browserObservers.length) return;
    this.browserObservers = [
      CoreEvents.on(CoreEvents.IAB_LOAD_START, ({ url }) => {
        // `/user/edit.php` doesn't match, so loading the form itself changes nothing, while
        // `/user/preferences.php?userid=3` does.
        if (!SAVED_PAGE.test(url)) return;
        CoreUtils.closeInAppBrowser();
        void this.login();
      }),
      CoreEvents.on(CoreEvents.IAB_EXIT, () => this.stopWatchingBrowser()),
    ];
  }

  /**
   * The list has to be emptied too, as `watchBrowser` does nothing while it has entries. Calling
   * this twice does no harm.
   */
  private stopWatchingBrowser(): void {
    for (const observer of this.browserObservers) observer.off();
    this.browserObservers = [];
  }
}
