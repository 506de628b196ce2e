/*
 * Shows the current account and leads away from it. On start, the logo loads on its own, while the
 * site's name, the profile and the entries of features follow one after another, since the entries
 * are requested for a user. Actions that open a page close the menu first and wait for that.
 * Logging out and switching accounts first check whether the page behind the menu can be left, and
 * keep the menu open until the user has decided.
 */
import { Component, type OnDestroy, type OnInit } from '@angular/core';
import type { Subscription } from 'rxjs';
import { CoreConstants } from '@/core/constants';
import { sendBeforeLeaving } from '@/core/features/login/classes/send-before-leaving';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import { CoreUserAuthenticatedSupportConfig } from '@/core/classes/support/authenticated-support-config';
import { CoreUserSupport } from '@/core/features/user/services/support';
import { CoreUser } from '@/core/features/user/services/user';
import {
  type CoreUserBasicData,
  CoreUserDelegate,
  CoreUserDelegateService,
  CoreUserHandlerContext,
  type CoreUserHandlerDisplayData,
} from '@/core/features/user/services/user-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { ModalController, Translate } from '@/core/singletons';

/** The menu of the current account: pages of the user, preferences, support, other accounts and the logout. */
@Component({
  selector: 'core-main-menu-user-menu',
  templateUrl: './user-menu.html',
  styleUrl: './user-menu.scss',
  standalone: false,
})
export class CoreMainMenuUserMenuComponent implements OnInit, OnDestroy {
  /**
   * Has to stay the first field, as the initializers below read from it. The menu keeps this site
   * for as long as it exists.
   */
  private readonly site = CoreSites.getRequiredCurrentSite();
  readonly siteId = this.site.getId();
  readonly siteInfo = this.site.getInfo();
  readonly siteUrl = this.site.getURL();
  siteName = '';
  siteLogo?: string;
  /** Whether it is known if the site has a logo. */
  siteLogoLoaded = false;
  user?: CoreUserBasicData;
  /** The entries of features. */
  handlers: CoreUserHandlerDisplayData[] = [];
  handlersLoaded = false;
  readonly displaySwitchAccount = !this.site.isFeatureDisabled('NoDelegate_SwitchAccount');
  readonly displayContactSupport = new CoreUserAuthenticatedSupportConfig(this.site).canContactSupport();
  readonly removeAccountOnLogout = !!CoreConstants.CONFIG.removeaccountonlogout;

  private handlersSubscription?: Subscription;
  private isDestroyed = false;

  async ngOnInit(): Promise<void> {
    // Not awaited, so that a slow answer with the site's configuration doesn't hold up the name
    // and the entries.
    void this.loadSiteLogo();
    this.siteName = await this.site.getSiteName();
    if (!this.siteInfo) {
      // without an account, there are no entries
      this.handlersLoaded = true;
      return;
    }

    const { userid: id, fullname } = this.siteInfo;
    // Gives the menu a name to show while the profile is loading, and is also what remains if that
    // fails.
    this.user = { id, fullname };
    // if the profile can't be read, the data of the site information are shown
    this.user = await CoreUser.getProfile(id).catch(() => this.user);
    // The menu may have been closed during the requests above. Its ngOnDestroy has then already
    // run, and a subscription made now would never be ended.
    if (!this.isDestroyed && this.user) this.watchHandlers(this.user);
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.handlersSubscription?.unsubscribe();
  }

  openUserProfile(event: Event): void {
    void this.openPage(event, 'user/about', { userId: this.siteInfo?.userid });
  }

  openPreferences(event: Event): void {
    void this.openPage(event, 'preferences');
  }

  async handlerClicked(event: Event, handler: CoreUserHandlerDisplayData): Promise<void> {
    if (!this.user) return;
    // The action starts after the menu is gone, so that a page or dialog it opens doesn't have to
    // compete with the menu.
    await this.close(event);
    handler.action(event, this.user, CoreUserHandlerContext.USER_MENU);
  }

  async contactSupport(event: Event): Promise<void> {
    await this.close(event);
    await CoreUserSupport.contact();
  }

  async logout(event: Event): Promise<void> {
    if (this.isLeavingBlocked()) return;
    const removeAccount = this.removeAccountOnLogout;
    try {
      // Comes before the questions, because its result decides which one is asked. At most one
      // dialog appears: deleting the account goes first, then unsent work, then the missing
      // connection. With unsent work and no connection, for example, the user is only asked about
      // the work.
      const hasUnsentWork = await sendBeforeLeaving(this.siteId);
      if (removeAccount) {
        await CoreDomUtils.showDeleteConfirm('core.login.confirmdeletesite', {
          sitename: CoreTextUtils.cleanTags(this.siteName, { singleLine: true }),
        });
      } else if (hasUnsentWork) {
        await CoreDomUtils.showConfirm(
          Translate.instant('core.mainmenu.logoutunsent'),
          undefined,
          Translate.instant('core.mainmenu.logout'),
        );
      } else if (!CoreNetwork.isOnline()) {
        await CoreDomUtils.showConfirm(Translate.instant('core.mainmenu.confirmlogoutoffline'));
      }
    } catch {
      // the user doesn't want to log out
      return;
    }
    // Reached when nothing had to be asked or the user has agreed. After a cancellation, the menu
    // stays open.
    await this.close(event);
    await CoreSites.logout({ forceLogout: true, removeAccount });
  }

  async switchAccounts(event: Event): Promise<void> {
    if (this.isLeavingBlocked()) return;
    // Remembers the modal of this menu before the list of accounts opens on top of it. Afterwards,
    // the topmost modal would be the list.
    const menu = await ModalController.getTop();
    event.preventDefault();
    event.stopPropagation();

    const { CoreLoginSitesComponent } = await import('@/core/features/login/components/components.module');
    const isLeaving = await CoreDomUtils.openSideModal<boolean>({
      component: CoreLoginSitesComponent,
      cssClass: 'core-modal-lateral core-modal-lateral-sm',
    });
    // Closes the menu by its id, and only if the list reports that the user is leaving. If the
    // list was just closed, the user is back in this menu.
    if (isLeaving && menu) await ModalController.dismiss(undefined, undefined, menu.id);
  }

  async close(event: Event): Promise<void> {
    // Both calls have to come before the first await, since the browser has finished handling the
    // event by the time the modal is dismissed.
    event.preventDefault();
    event.stopPropagation();
    await ModalController.dismiss();
  }

  private async openPage(event: Event, path: string, params?: Record<string, unknown>): Promise<void> {
    await this.close(event);
    await CoreNavigator.navigateToSitePath(path, { params });
  }

  /** Whether the page behind the menu has changes that were not saved. */
  private isLeavingBlocked(): boolean {
    if (!CoreNavigator.currentRouteCanBlockLeave()) return false;
    // Not awaited, so the caller learns at once that it has to stop.
    void CoreDomUtils.showAlert(undefined, Translate.instant('core.cannotlogoutpageblocks'));
    return true;
  }

  private async loadSiteLogo(): Promise<void> {
    if (CoreConstants.CONFIG.forceLoginLogo) {
      this.siteLogo = 'assets/img/login_logo.png';
    } else {
      const config = await this.site.getPublicConfig().catch(() => undefined); // if this fails, the menu has no logo
      this.siteLogo = config && CoreLoginHelper.getLogoUrl(config);
    }
    // Also set when there is no logo, so that the template can tell "none" from "not known yet".
    this.siteLogoLoaded = true;
  }

  private watchHandlers(user: CoreUserBasicData): void {
    this.handlersSubscription = CoreUserDelegate.getProfileHandlersFor(
      user,
      CoreUserHandlerContext.USER_MENU,
    ).subscribe((entries) => {
      // Without a list, the entries still count as loading.
      if (!entries) return;
      const handlers = entries
        .filter(({ type }) => type === CoreUserDelegateService.TYPE_NEW_PAGE)
        .map(({ data }) => data);
      // When nothing has changed, the old list stays, so that it isn't drawn again.
      if (handlers.length !== this.handlers.length || JSON.stringify(handlers) !== JSON.stringify(this.handlers))
        this.handlers = handlers;
      this.handlersLoaded = CoreUserDelegate.areHandlersLoaded(user.id, CoreUserHandlerContext.USER_MENU);
    });
  }
}
