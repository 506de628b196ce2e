/*
 * Renews the session of an account that the app already stores, keeping its id. `ngOnInit` loads
 * the account, takes names and picture from it, and then reads the public settings of the site,
 * which add the logo, help and single sign-on if they can be had. `login` hands the password to
 * `renewSession`, and a failure of any step there goes to `treatRefusal`. `redirectData` follows
 * the query parameters while the page is open, and both ways to log in pass it on.
 */
import { Component, type ElementRef, inject, type OnInit, ViewChild } from '@angular/core';
import { FormControl, FormGroup, Validators } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { CoreError } from '@/core/classes/errors/error';
import { CoreLoginError } from '@/core/classes/errors/login-error';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreUserAuthenticatedSupportConfig } from '@/core/classes/support/authenticated-support-config';
import { CoreUserSupport } from '@/core/features/user/services/support';
import { CoreApp, type CoreRedirectPayload } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CorePlatform } from '@/core/services/platform';
import { type CoreSiteBasicInfo, CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { Translate } from '@/core/singletons';
import { CoreForms } from '@/core/singletons/forms';
import { CoreUrl } from '@/core/singletons/url';
import { CoreLoginPage } from '../../classes/login-page';
import { SITES_PATH } from '../../constants';
import { CoreLoginHelper } from '../../services/login-helper';
import { whileLoading } from '../../services/login-helper/loading';
import { cleanSiteText } from '../../services/login-helper/site-texts';

/** The page on which the user of a stored account has to log in again. */
@Component({
  selector: 'page-core-login-reconnect',
  templateUrl: './reconnect.html',
  styleUrls: ['../../styles/page.scss', '../../styles/login.scss'],
  standalone: false,
})
export class CoreLoginReconnectPage extends CoreLoginPage implements OnInit {
  @ViewChild('reconnectForm') private formElement?: ElementRef<HTMLFormElement>;

  readonly credForm = new FormGroup({
    password: new FormControl('', { nonNullable: true, validators: Validators.required }),
  });

  siteId = '';
  username = '';
  siteInfo?: CoreSiteBasicInfo;
  siteName = '';
  /** The page that opens after the login. */
  redirectData?: CoreRedirectPayload;
  /** Whether the session of the account has ended. If not, the user can cancel and go on. */
  readonly isLoggedOut = CoreSites.getCurrentSite()?.isLoggedOut() ?? true;
  /**
   * Whether the picture of the user is shown and not that of the site. That is so when the app only has a single site.
   */
  showUserAvatar = false;
  /**
   * Turns false only when all of `ngOnInit` has worked. After an error it stays true while the
   * page is being left.
   */
  showLoading = true;
  /**
   * Counts only the refusals with the code `invalidlogin`, so being offline or having to change
   * the password doesn't add to it.
   */
  reconnectAttempts = 0;
  readonly isIOS = CorePlatform.isIOS();

  constructor() {
    super();
    // A link may open this page again while it is shown, with another page to go to.
    inject(ActivatedRoute).queryParams.subscribe(() => {
      // Replaces the whole target. If the new parameters name none, the earlier target is dropped
      // and not kept.
      this.redirectData = readRedirect();
    });
  }

  async ngOnInit(): Promise<void> {
    try {
      this.siteId = CoreNavigator.getRequiredRouteParam('siteId');
      const site = await CoreSites.getSite(this.siteId);
      // Comes before the settings are read, so that the address, the username and the support data
      // are there even if the site doesn't answer.
      await this.useSite(site);
      // Any site in the app's own list, even a single one, turns the user's picture off.
      this.showUserAvatar = !(await CoreLoginHelper.getAvailableSites()).length;
      await this.checkSiteConfig(site);
      this.showLoading = false;
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      // Nobody can log in to an account that couldn't be loaded, so the page leaves by the same
      // way as the cancel button.
      await this.cancel();
    }
  }

  async checkSiteConfig(site: CoreSite): Promise<void> {
    // if the settings can't be read, the user can log in all the same
    const config = await CoreUtils.ignoreErrors(
      site.getPublicConfig({ readingStrategy: CoreSitesReadingStrategy.PREFER_NETWORK }),
    );
    // Also assigned when the settings are undefined; `openBrowserSSO` does nothing in that case.
    this.siteConfig = config;
    if (!config) return;

    this.offerHelp(config);
    this.announceSite(config);
    this.isBrowserSSO = CoreLoginHelper.isSSOLoginNeeded(config.typeoflogin);
    // Unlike the reading of the settings, this isn't wrapped in `ignoreErrors`. A rejection goes
    // up to `ngOnInit`, which shows it and leaves the page.
    await CoreSites.checkApplication(config);
    this.logoUrl = CoreLoginHelper.getLogoUrl(config);
  }

  /** Leaves the account. Its data stay on the device. */
  async cancel(event?: Event): Promise<void> {
    event?.preventDefault();
    event?.stopPropagation();
    // The flag was set when the page was created and doesn't change. If it is true, the navigation
    // has to finish before the logout starts; otherwise the logout is the only step.
    if (this.isLoggedOut) await CoreNavigator.navigate(SITES_PATH, { reset: true });
    void CoreSites.logout();
  }

  async login(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    CoreApp.closeKeyboard();

    const { password } = this.credForm.getRawValue();
    // The missing password is named first, even when the device is offline as well. With a
    // password and a connection the expression is `false`, and the login goes on.
    const obstacle = !password ? 'core.login.passwordrequired' : !CoreNetwork.isOnline() && 'core.networkerrormsg';
    if (obstacle) {
      void CoreDomUtils.showErrorModal(obstacle, true);
      return;
    }
    try {
      await whileLoading(() => this.renewSession(password));
    } catch (error) {
      // Runs after `whileLoading` has ended. The password is passed along because the form may be
      // reset while the error is treated.
      await this.treatRefusal(error, password);
    }
  }

  async forgottenPassword(): Promise<void> {
    await CoreLoginHelper.forgottenPasswordClicked(this.siteUrl, this.username, this.siteConfig);
  }

  async openBrowserSSO(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    // The kind of login and the launch address come from the settings, so there is nothing to open
    // without them.
    if (!this.siteConfig) return;

    const { typeoflogin, launchurl } = this.siteConfig;
    await CoreLoginHelper.openBrowserForSSOLogin(this.siteUrl, typeoflogin, undefined, launchurl, this.redirectData);
  }

  showHelp(): void {
    const text = Translate.instant('core.login.reconnecthelp');
    const subject = Translate.instant('core.login.reconnectsupportsubject');
    void CoreUserSupport.showHelp(text, subject, this.supportConfig);
  }

  /** Keeps the key from also closing the page in another way, as `keyUp` does it. */
  keyDown(event: KeyboardEvent): void {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
  }

  /**
   * The only key handler that leaves the page. `keyDown` stops the same key earlier but doesn't
   * cancel.
   */
  keyUp(event: KeyboardEvent): void {
    if (event.key === 'Escape') void this.cancel(event);
  }

  private async useSite(site: CoreSite): Promise<void> {
    const info = site.getInfo();
    // A stored account may have no user info, and then there is no username to log in with. The
    // error ends `ngOnInit` before the settings are requested.
    if (!info) throw new CoreError('Invalid site');

    const { fullname, firstname, lastname, userpictureurl, username } = info;
    this.siteUrl = site.getURL();
    this.siteName = await site.getSiteName();
    this.siteInfo = {
      id: this.siteId,
      siteUrl: this.siteUrl,
      siteUrlWithoutProtocol: CoreUrl.removeProtocol(this.siteUrl).toLowerCase(),
      fullname,
      firstname,
      lastname,
      userpictureurl,
      siteName: this.siteName,
      siteHomeId: site.getSiteHomeId(),
      loggedOut: true,
    };
    // Done after `siteInfo` is built, so that object keeps the name as the site gave it, while the
    // page's own field has the cleaned one.
    this.siteName = cleanSiteText(this.siteName);
    this.username = username;
    this.supportConfig = new CoreUserAuthenticatedSupportConfig(site);
  }

  private async renewSession(password: string): Promise<void> {
    // Taken before the first wait, so that all the steps use the same account even if the fields
    // change meanwhile.
    const { siteId, siteUrl, username } = this;
    const { token, privateToken } = await CoreSites.getUserToken(siteUrl, username, password);
    // The account is found by its id, as the site's address or the user's name may have changed.
    await CoreSites.updateSiteTokenBySiteId(siteId, token, privateToken);
    // Needs the new token to be stored first, as only the id is passed here. If `getUserToken`
    // fails, neither step runs and the stored tokens stay as they were.
    await CoreSites.login(siteId);
    CoreForms.triggerFormSubmittedEvent(this.formElement?.nativeElement, true);

    await CoreSites.updateSiteInfo(siteId);
    // The password is cleared only once the site info has been updated. If that update fails, the
    // form keeps it and `treatRefusal` gets the error.
    this.credForm.reset();
    this.loginSuccessful = true;
    // Spreading an undefined `redirectData` gives an empty object, so without a target the user
    // simply arrives at the home of the site.
    await CoreNavigator.navigateToSiteHome({ params: { ...this.redirectData } });
  }

  private async treatRefusal(error: unknown, password: string): Promise<void> {
    CoreLoginHelper.treatUserTokenError(this.siteUrl, error, this.username, password);

    const errorcode = getErrorCode(error);
    // The first match wins: an error that says the account is logged out leaves the page whatever
    // its code is. A forced password change empties the form, as the old password is of no more
    // use. Other codes change nothing here.
    if (error instanceof CoreLoginError && error.loggedout) await this.cancel();
    else if (errorcode === 'forcepasswordchangenotice') this.credForm.reset();
    else if (errorcode === 'invalidlogin') this.reconnectAttempts++;
  }
}

function readRedirect(): CoreRedirectPayload | undefined {
  const redirectPath = CoreNavigator.getRouteParam('redirectPath');
  const urlToOpen = CoreNavigator.getRouteParam('urlToOpen');
  // Either of the two is enough for a target. Options alone are not, so `redirectOptions` without
  // a path or an address gives undefined.
  if (!redirectPath && !urlToOpen) return undefined;
  return { redirectPath, redirectOptions: CoreNavigator.getRouteParam('redirectOptions'), urlToOpen };
}
