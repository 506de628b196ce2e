import { Injectable } from '@angular/core';
import type { Subscription } from 'rxjs';
import type { CoreSite } from '@/core/classes/site/site';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { CoreStorage } from '@/core/services/storage';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreAutoLogoutType } from '../constants';

export { CoreAutoLogoutType };

/** What a site wants to happen when its user leaves the app. */
export interface CoreAutoLogoutConfig {
  /** Not a number when the site doesn't say. */
  autoLogoutType: number;
  /** Seconds without use. */
  autoLogoutTime: number;
}

/**
 * Ends the session of a site whose user has left the app, when the site wants that. The account stays on the device;
 * its next request leads to the page that asks for the password.
 */
@Injectable({ providedIn: 'root' })
export class CoreAutoLogoutService {
  /** Key, in the site's storage, of the last time that the app was seen in use. In milliseconds. */
  static readonly TIMESTAMP_DB_KEY = 'CoreAutoLogoutTimestamp';
  /** How often that time is written. */
  static readonly DEFAULT_TIMESTAMP_STORE_TIME = 10000;
  /** Who comes back so soon has not left. */
  static readonly GRACE_PERIOD = 30000;

  private readonly logger = CoreLogger.getInstance('CoreAutoLogoutService');
  private subscriptions: Subscription[] = [];
  private interval?: ReturnType<typeof setInterval>;
  private backgroundTimestamp?: number;

  initialize(): void {
    CoreEvents.on(CoreEvents.LOGIN, () => this.report(this.refreshListeners()));
    CoreEvents.on(CoreEvents.LOGOUT, ({ siteId }) => {
      this.cancelListeners();
      this.report(this.removeTimestamp(siteId));
    });
  }

  /** Starts to watch for the user leaving, if the current site wants that. */
  async refreshListeners(): Promise<void> {
    const site = CoreSites.getCurrentSite();
    if (!site || !CoreSites.isLoggedIn()) return;

    this.cancelListeners();
    const { autoLogoutType, autoLogoutTime } = this.getConfig();
    if (!autoLogoutType) return;

    const isCustom = autoLogoutType === CoreAutoLogoutType.CUSTOM;
    this.subscriptions = [
      CorePlatform.pause.subscribe(() => {
        this.backgroundTimestamp = Date.now();
        this.clearInterval();
      }),
      CorePlatform.resume.subscribe(() => this.report(isCustom ? this.resumeCustom(autoLogoutTime, site) : this.handleAppClosed(site))),
    ];
    if (isCustom) await this.startTimestamps();
  }

  cancelListeners(): void {
    this.clearInterval();
    this.subscriptions.splice(0).forEach((subscription) => subscription.unsubscribe());
  }

  /** Remembers that the app is in use now. */
  async setTimestamp(): Promise<void> {
    await CoreStorage.forCurrentSite().set(CoreAutoLogoutService.TIMESTAMP_DB_KEY, Date.now());
  }

  setInterval(): void {
    this.clearInterval();
    this.interval = setInterval(() => this.report(this.setTimestamp()), CoreAutoLogoutService.DEFAULT_TIMESTAMP_STORE_TIME);
  }

  clearInterval(): void {
    clearInterval(this.interval);
    this.interval = undefined;
  }

  /** Logs out a site that has not been used for longer than it allows. Answers whether it did. */
  async handleSessionClosed(allowedSeconds: number, site: CoreSite): Promise<boolean> {
    if (!site.id) return false;

    const storage = CoreStorage.forSite(site);
    const lastUse = await storage.get<number>(CoreAutoLogoutService.TIMESTAMP_DB_KEY);
    if (!lastUse) return false;

    await storage.remove(CoreAutoLogoutService.TIMESTAMP_DB_KEY);
    if (Date.now() < lastUse + (allowedSeconds || 0) * 1000) return false;

    await this.logout(site.id);
    return true;
  }

  /** Logs out a site that allows no leaving of the app, unless the user was back at once. Answers whether it did. */
  async handleAppClosed(site: CoreSite): Promise<boolean> {
    if (!site.id) return false;

    const leftAt = this.backgroundTimestamp;
    this.backgroundTimestamp = undefined;
    if (leftAt && Date.now() < leftAt + CoreAutoLogoutService.GRACE_PERIOD) return false;

    await this.logout(site.id);
    return true;
  }

  /** Ends the session, and keeps the account. */
  async logout(siteId: string): Promise<void> {
    await CoreSites.setSiteLoggedOut(siteId, true);
  }

  /** Whether the settings have something to tell about this. */
  async canShowPreference(): Promise<boolean> {
    return !!CoreSites.getCurrentSite() && this.getConfig().autoLogoutType !== CoreAutoLogoutType.NEVER;
  }

  /** Of the current site. */
  getConfig(): CoreAutoLogoutConfig {
    const site = CoreSites.getRequiredCurrentSite();
    return {
      autoLogoutType: Number(site.getStoredConfig('tool_mobile_autologout')),
      autoLogoutTime: Number(site.getStoredConfig('tool_mobile_autologouttime')),
    };
  }

  private async resumeCustom(allowedSeconds: number, site: CoreSite): Promise<void> {
    if (!await this.handleSessionClosed(allowedSeconds, site)) await this.startTimestamps();
  }

  private async startTimestamps(): Promise<void> {
    this.setInterval();
    await this.setTimestamp();
  }

  /** The current site is gone by the time of the event. So may be the account. */
  private async removeTimestamp(siteId: string): Promise<void> {
    const site = await CoreSites.getSite(siteId).catch(() => undefined);
    if (site) await CoreStorage.forSite(site).remove(CoreAutoLogoutService.TIMESTAMP_DB_KEY);
  }

  /** Nobody waits for these, and the user can do nothing about them. */
  private report(work: Promise<unknown>): void {
    work.catch((error) => this.logger.error('Error handling automatic logout', error));
  }
}

export const CoreAutoLogout = makeSingletonProxy(CoreAutoLogoutService);
