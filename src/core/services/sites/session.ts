import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreAutoLogout, CoreAutoLogoutType } from '@/core/features/autologout/services/autologout';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import { CoreSitePlugins } from '@/core/features/siteplugins/services/siteplugins';
import { CoreApp, type CoreRedirectPayload } from '@/core/services/app';
import { CoreRefusedWork } from '@/core/services/refused-work';
import { CoreSites } from '@/core/services/sites';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { afterFirstContent } from '@/core/singletons/first-content';
import { CoreLogger } from '@/core/singletons/logger';
import { hasSeparateSession } from '@/device';
import { CoreSitesAccounts } from './accounts';
import { CoreBrowserSessions } from './browser-sessions';
import { CoreSiteClock } from './clock';
import { CoreSitesObjects } from './objects';
import type { CoreSitesLogoutOptions } from './types';

/** Opens and leaves the stored accounts. */
@Injectable({ providedIn: 'root' })
export class CoreSitesSession {
  private readonly accounts = inject(CoreSitesAccounts);
  private readonly objects = inject(CoreSitesObjects);
  private readonly logger = CoreLogger.getInstance('CoreSitesProvider');
  private sessionRestored = false;

  async login(siteId: string): Promise<void> {
    await this.accounts.storeCurrentSiteId(siteId);
    CoreBrowserSessions.identify();
    CoreEvents.trigger(CoreEvents.LOGIN, {}, siteId);
  }

  async loadSite(siteId: string, redirect?: CoreRedirectPayload): Promise<boolean> {
    this.logger.debug(`Load site ${siteId}`);
    const site = await CoreSites.getSite(siteId);
    if (!(await CoreLoginHelper.isSiteUrlAllowed(site.getURL(), false)))
      throw new CoreError(Translate.instant('core.login.sitenotallowed'));

    this.objects.currentSite = site;
    if (site.isLoggedOut()) {
      CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, { ...redirect }, siteId);
      return false;
    }

    // The user can start with the stored data, while the new ones are read.
    const entering = this.login(siteId);
    this.report(entering.then(afterFirstContent).then(() => CoreRefusedWork.showForgotten()));
    this.report(
      entering
        .catch(() => undefined)
        // each login shows its first page again, which must not be slowed down
        .then(afterFirstContent)
        .then(() =>
          Promise.all([CoreSites.getPublicConfigAndCheckApplication(site), CoreSites.updateSiteInfo(siteId)]),
        ),
    );
    return true;
  }

  async restoreSession(): Promise<void> {
    if (this.sessionRestored) throw new CoreError('Session already restored.');
    this.sessionRestored = true;

    try {
      const siteId = await CoreSites.getStoredCurrentSiteId();
      await this.handleAutoLogout(siteId);
      this.logger.debug(`Restore session in site ${siteId}`);
      await this.loadSite(siteId);
    } catch {
      // Nobody was logged in, or the site can't be used any more. Then the login pages open.
    }
  }

  async logout({ forceLogout, removeAccount }: CoreSitesLogoutOptions = {}): Promise<void> {
    const site = this.objects.currentSite;
    if (!site) return;

    const siteId = site.getId();
    const mustEnterPassword = forceLogout || site.getStoredConfig('tool_mobile_forcelogout') === '1';
    this.objects.currentSite = undefined;

    // if one of these fails, the user can leave the site all the same
    await Promise.allSettled([
      mustEnterPassword && CoreSites.setSiteLoggedOut(siteId),
      this.accounts.removeStoredCurrentSite(),
    ]);
    try {
      if (removeAccount) await CoreSites.deleteSite(siteId);
    } finally {
      CoreEvents.trigger(CoreEvents.LOGOUT, {}, siteId); // triggered in any case, as the site was left
    }
  }

  async logoutForRedirect(siteId: string, redirect: CoreRedirectPayload): Promise<boolean> {
    if (!this.objects.currentSite) return false;

    const reloads = this.mustReloadAfterLogout();
    if (reloads) CoreApp.storeRedirect(siteId, redirect, true);
    await this.logout();
    return reloads;
  }

  /** Whether the app's page has to be loaded again after a logout. */
  mustReloadAfterLogout(): boolean {
    // The code and styles of site plugins can only be removed in this way, and so can a session in the in-app browser.
    return CoreSitePlugins.hasSitePluginsLoaded || hasSeparateSession();
  }

  async setSiteLoggedOut(siteId: string, loggedOut: boolean): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    site.setLoggedOut(loggedOut);
    await this.accounts.table.update({ loggedOut: loggedOut ? 1 : 0 }, { id: siteId });
  }

  async deleteSite(siteId: string): Promise<void> {
    this.logger.debug(`Delete site ${siteId}`);
    if (CoreSites.isCurrentSite() && CoreSites.isCurrentSite(siteId)) this.report(this.logout());

    // an account that can't be opened can still be deleted
    const site = await CoreSites.getSite(siteId).catch(() => CoreSites.getSiteFromDB(siteId));
    await site.deleteDB();
    this.objects.sites.delete(siteId);
    await this.accounts.table.deleteByPrimaryKey({ id: siteId });
    await site.deleteFolder();
    const others = await this.accounts.table.getMany({ siteUrl: site.getURL() });
    if (!others.length) CoreSiteClock.forget(site.getURL());
    await this.accounts.deleteTokens(siteId).catch(() => undefined); // devices without a secure storage have no tokens

    CoreEvents.trigger(CoreEvents.SITE_DELETED, site, siteId);
  }

  /** Some sites want their users to log in again when the app was closed, or after some time. */
  async handleAutoLogout(siteId: string): Promise<void> {
    try {
      const site = await CoreSites.getSite(siteId);
      if (!site.isVersionGreaterEqualThan('4.3')) return;

      const type = Number(site.getStoredConfig('tool_mobile_autologout'));
      if (!type) return;
      if (type === CoreAutoLogoutType.CUSTOM) {
        await CoreAutoLogout.handleSessionClosed(Number(site.getStoredConfig('tool_mobile_autologouttime')), site);
      } else {
        await CoreAutoLogout.handleAppClosed(site);
      }
    } catch (error) {
      this.logger.error('Error handling automatic logout at start', error); // if this fails, the user stays logged in
    }
  }

  /** Logs errors of work that isn't awaited. */
  private report(work: Promise<unknown>): void {
    work.catch((error) => this.logger.error('Error in the background', error));
  }
}
