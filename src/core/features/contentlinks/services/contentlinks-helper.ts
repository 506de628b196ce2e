import { Injectable } from '@angular/core';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import type { CoreLinkHandlerAction } from '../types';
import { CoreContentLinksDelegate } from './contentlinks-delegate';

/** Opens links to a site in the app. */
@Injectable({ providedIn: 'root' })
export class CoreContentLinksHelperProvider {
  private readonly logger = CoreLogger.getInstance('CoreContentLinksHelper');

  /** The best action for a link. Answers nothing when the app can't open it. */
  async getFirstValidActionFor(
    url: string,
    courseId?: number,
    username?: string,
  ): Promise<Required<CoreLinkHandlerAction> | undefined> {
    const actions = await CoreContentLinksDelegate.getActionsFor(url, courseId, username);
    return actions.find(({ sites }) => sites.length);
  }

  /**
   * Whether `handleLink` would open a link.
   *
   * @param checkRoot Whether the address of a site without a page also counts.
   */
  async canHandleLink(url: string, courseId?: number, username?: string, checkRoot?: boolean): Promise<boolean> {
    try {
      if (checkRoot && (await CoreSites.isStoredRootURL(url, username)).site) return true;
      return !!(await this.getFirstValidActionFor(url, courseId, username));
    } catch (error) {
      this.logger.error(`Error looking for what opens ${url}`, error);
      return false;
    }
  }

  /**
   * Opens a link in the app, if possible. Answers whether it was opened.
   *
   * @param username Only accounts with this name count; all accounts by default.
   * @param checkRoot Whether the address of a site without a page is also opened.
   * @param openBrowserRoot Whether that address opens in the browser when it belongs to the current site.
   */
  async handleLink(url: string, username?: string, checkRoot?: boolean, openBrowserRoot?: boolean): Promise<boolean> {
    const { site } = checkRoot ? await CoreSites.isStoredRootURL(url, username) : {};
    if (site) {
      await this.handleRootURL(site, openBrowserRoot);
      return true;
    }

    const action = await this.getFirstValidActionFor(url, undefined, username);
    if (!action) return false;

    if (action.sites.length > 1) this.goToChooseSite(url);
    else await action.action(action.sites[0]);
    return true;
  }

  /** Lets the user choose the account with which to open a link. */
  goToChooseSite(url: string): void {
    this.openChooseSiteModal(url).catch((error) => this.logger.error('Error opening the list of accounts', error));
  }

  /**
   * Opens the main page of an account.
   *
   * @param openBrowserRoot Whether the site opens in the browser when it is the current one, as the user sees it in the
   * app already.
   * @param checkToken Whether the app opens all the same when the user has to log in again.
   */
  async handleRootURL(site: CoreSite, openBrowserRoot?: boolean, checkToken?: boolean): Promise<void> {
    const opensBrowser =
      openBrowserRoot && CoreSites.isCurrentSite(site.getId()) && !(checkToken && site.isLoggedOut());
    if (opensBrowser) await site.openInBrowserWithAutoLogin(site.getURL());
    else await CoreNavigator.navigateToSiteHome({ siteId: site.getId() });
  }

  private async openChooseSiteModal(url: string): Promise<void> {
    const { CoreContentLinksChooseSiteModalComponent } =
      await import('../components/choose-site-modal/choose-site-modal');
    await CoreDomUtils.openModal({ component: CoreContentLinksChooseSiteModalComponent, componentProps: { url } });
  }
}

export const CoreContentLinksHelper = makeSingletonProxy(CoreContentLinksHelperProvider);
