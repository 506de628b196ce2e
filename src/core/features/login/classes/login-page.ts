import { Directive, type OnDestroy } from '@angular/core';
import type { SafeHtml } from '@angular/platform-browser';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import type { CoreUserSupportConfig } from '@/core/classes/support/support-config';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLoginHelper } from '../services/login-helper';

/** Base of the pages on which people log in to a site, for the first time or again. */
@Directive()
export abstract class CoreLoginPage implements OnDestroy {
  siteUrl = '';
  /** The public settings of the site. Undefined when it can't be reached. */
  siteConfig?: CoreSitePublicConfig;
  logoUrl?: string;
  readonly defaultLogo = 'assets/img/login_logo.png';
  supportConfig?: CoreUserSupportConfig;
  /** Whether the login takes place on a page of the site, in a browser. */
  isBrowserSSO = false;
  showForgottenPassword = true;
  /** Help for people who have entered a wrong password several times. */
  exceededAttemptsHTML: SafeHtml | string | null = null;
  loginSuccessful = false;

  /** Whether the event was sent that tells which site is used. */
  protected eventThrown = false;
  protected viewLeft = false;

  /** The account, once it is known. */
  abstract siteId?: string;

  abstract forgottenPassword(): Promise<void>;

  ngOnDestroy(): void {
    this.viewLeft = true;
    const { siteConfig: config, loginSuccessful, siteId } = this;
    CoreEvents.trigger(CoreEvents.LOGIN_SITE_UNCHECKED, { config, loginSuccessful }, siteId);
  }

  exceededAttemptsClicked(event: Event): void {
    event.preventDefault();
    if (event.target instanceof HTMLAnchorElement) void this.forgottenPassword();
  }

  protected offerHelp(config: CoreSitePublicConfig): void {
    this.showForgottenPassword = !CoreLoginHelper.isForgottenPasswordDisabled(config);
    this.exceededAttemptsHTML = CoreLoginHelper.buildExceededAttemptsHTML(
      !!this.supportConfig?.canContactSupport(),
      this.showForgottenPassword,
    );
  }

  /** Tells the app which site is used, so that it takes on the site's colours. */
  protected announceSite(config: CoreSitePublicConfig): void {
    if (this.eventThrown || this.viewLeft) return;
    this.eventThrown = true;
    CoreEvents.trigger(CoreEvents.LOGIN_SITE_CHECKED, { config });
  }
}
