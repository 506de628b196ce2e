/*
 * Keeps unseen counts in one table with a row per account and addon, where the row under
 * SITE_COUNTER holds the account's total. A change runs upwards: the addon's row is saved, the
 * account's total is summed again from its rows, then the totals of the accounts are summed for
 * the icon. Each step reads what the one before has stored, so a save must be awaited before the
 * next sum.
 */
import { Injectable } from '@angular/core';
import { asyncInstance } from '@/core/classes/async-instance';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { Badge } from '@/core/singletons';
import { SITE_COUNTER } from '../../constants';
import { BADGE_TABLE, type CorePushNotificationsBadgeDBRecord } from '../database';
import { CorePushNotificationsDelegate } from '../pushnotifications-delegate';
import { openAppTable } from './app-table';

/** Stores how much the user has not seen yet, by account, and shows the sum on the app's icon. */
@Injectable({ providedIn: 'root' })
export class CorePushNotificationsCounters {
  private readonly table = asyncInstance(() =>
    openAppTable<CorePushNotificationsBadgeDBRecord, 'siteid' | 'addon'>(BADGE_TABLE, ['siteid', 'addon']),
  );

  async initializeDatabase(): Promise<void> {
    await this.table.getInstance();
  }

  async updateAddonCounter(addon: string, value: number, siteId = CoreSites.getCurrentSiteId()): Promise<number> {
    // A counter without a registered handler isn't stored, as updateSiteCounter() would leave it
    // out of the total.
    if (!CorePushNotificationsDelegate.isCounterHandlerRegistered(addon)) return 0;
    await this.saveAddonBadge(value, siteId, addon);
    await this.updateSiteCounter(siteId);
    return value;
  }

  async updateSiteCounter(siteId: string): Promise<number> {
    const addons = Object.values(CorePushNotificationsDelegate.getCounterHandlers());
    // Addon rows of 3 and 2 give 5 for this account; with another account at 4, the icon then
    // shows 9.
    const total = sum(await Promise.all(addons.map((addon) => this.getAddonBadge(siteId, addon))));
    await this.saveAddonBadge(total, siteId);
    await this.updateAppCounter();
    return total;
  }

  async updateAppCounter(): Promise<number> {
    const siteIds = await CoreSites.getSitesIds();
    const total = sum(await Promise.all(siteIds.map((siteId) => this.getAddonBadge(siteId))));
    if (CorePlatform.isMobile()) await Badge.set(total);
    return total;
  }

  /** Answers 0 if the counter can't be read. */
  async getAddonBadge(siteId = CoreSites.getCurrentSiteId(), addon = SITE_COUNTER): Promise<number> {
    try {
      return (await this.table.getOneByPrimaryKey({ siteid: siteId, addon })).number || 0;
    } catch {
      return 0;
    }
  }

  async saveAddonBadge(value: number, siteId = CoreSites.getCurrentSiteId(), addon = SITE_COUNTER): Promise<number> {
    // A missing row gives undefined, which differs from 0, so a first count of 0 is written too.
    const known = await this.table.getOneByPrimaryKey({ siteid: siteId, addon }).catch(() => undefined);
    // written only if it has changed, as each start of the app counts again and mostly finds the same number
    if (known?.number !== value) await this.table.insert({ siteid: siteId, addon, number: value });
    return value;
  }

  async cleanSiteCounters(siteId: string): Promise<void> {
    try {
      await this.table.delete({ siteid: siteId });
    } finally {
      // Runs even if the deletion fails, so that the icon matches the rows that are left; the
      // deletion's error still reaches the caller.
      await this.updateAppCounter();
    }
  }
}

function sum(numbers: number[]): number {
  return numbers.reduce((total, number) => total + number, 0);
}
