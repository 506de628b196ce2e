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

/** The settings of a site for logging its users out automatically. */
export interface CoreAutoLogoutConfig {
  /** NaN when the site doesn't have this setting. */
  autoLogoutType: number;
  /** Time without use after which the user is logged out, in seconds. */
  autoLogoutTime: number;
}

/**
 * Ends the session when the user has left the app, if the site wants that. The account stays on the device. The next
 * request to the site opens the page that asks for the password.
 */
@Injectable({ providedIn: 'root' })
export class CoreAutoLogoutService {
  /** Name of the stored time at which the app was in use last, in milliseconds. */
  static readonly TIMESTAMP_DB_KEY = 'CoreAutoLogoutTimestamp';
  /** How often that time is stored, in milliseconds. */
  static readonly DEFAULT_TIMESTAMP_STORE_TIME = 10000;
  /** When the user comes back within this time, he or she is not logged out. In milliseconds. */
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

  /** Watches whether the user leaves the app, if the current site wants that. */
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
      CorePlatform.resume.subscribe(() =>
        this.report(isCustom ? this.resumeCustom(autoLogoutTime, site) : this.handleAppClosed(site)),
      ),
    ];
    if (isCustom) await this.startTimestamps();
  }

  cancelListeners(): void {
    this.clearInterval();
    this.subscriptions.splice(0).forEach((subscription) => subscription.unsubscribe());
  }

  /** Stores the current time as the last one at which the app was in use. */
  async setTimestamp(): Promise<void> {
    await CoreStorage.forCurrentSite().set(CoreAutoLogoutService.TIMESTAMP_DB_KEY, Date.now());
  }

  setInterval(): void {
    this.clearInterval();
    this.interval = setInterval(
      () => this.report(this.setTimestamp()),
      CoreAutoLogoutService.DEFAULT_TIMESTAMP_STORE_TIME,
    );
  }

  clearInterval(): void {
    clearInterval(this.interval);
    this.interval = undefined;
  }

  /** Logs the user out if the app was not used for longer than the site allows. Answers whether that was so. */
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

  /**
   * For sites that log users out when they leave the app: logs the user out unless he or she came back at once. Answers
   * whether that was so.
   */
  async handleAppClosed(site: CoreSite): Promise<boolean> {
    if (!site.id) return false;

    const leftAt = this.backgroundTimestamp;
    this.backgroundTimestamp = undefined;
    if (leftAt && Date.now() < leftAt + CoreAutoLogoutService.GRACE_PERIOD) return false;

    await this.logout(site.id);
    return true;
  }

  /** Ends the session. The account stays on the device. */
  async logout(siteId: string): Promise<void> {
    await CoreSites.setSiteLoggedOut(siteId, true);
  }

  /** Whether the settings show a line about the automatic logout. */
  async canShowPreference(): Promise<boolean> {
    return !!CoreSites.getCurrentSite() && this.getConfig().autoLogoutType !== CoreAutoLogoutType.NEVER;
  }

  /** The settings of the current site. */
  getConfig(): CoreAutoLogoutConfig {
    const site = CoreSites.getRequiredCurrentSite();
    return {
      autoLogoutType: Number(site.getStoredConfig('tool_mobile_autologout')),
      autoLogoutTime: Number(site.getStoredConfig('tool_mobile_autologouttime')),
    };
  }

  private async resumeCustom(allowedSeconds: number, site: CoreSite): Promise<void> {
    if (!(await this.handleSessionClosed(allowedSeconds, site))) await this.startTimestamps();
  }

  private async startTimestamps(): Promise<void> {
    this.setInterval();
    await this.setTimestamp();
  }

  /**
   * Deletes the stored time after a logout. At that moment, there is no current site any more, and the account may have
   * been deleted.
   */
  private async removeTimestamp(siteId: string): Promise<void> {
    const site = await CoreSites.getSite(siteId).catch(() => undefined);
    if (site) await CoreStorage.forSite(site).remove(CoreAutoLogoutService.TIMESTAMP_DB_KEY);
  }

  /** Logs errors. These tasks are not awaited, and the user can't do anything about their errors. */
  private report(work: Promise<unknown>): void {
    work.catch((error) => this.logger.error('Error handling automatic logout', error));
  }
}

export const CoreAutoLogout = makeSingletonProxy(CoreAutoLogoutService);
