import { Injectable } from '@angular/core';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreUserPreference } from '../../types';
import { CoreUserOffline } from '../user-offline';

/** What the user prefers on a site, also while the site can't be reached. */
@Injectable({ providedIn: 'root' })
export class CoreUserPreferences {
  async get(name: string, siteId = CoreSites.getCurrentSiteId()): Promise<string | null> {
    const local = await CoreUserOffline.getPreference(name, siteId).catch(() => undefined); // the site is asked first then
    if (local && !CoreNetwork.isOnline()) return local.value;

    if (local && local.value !== local.onlinevalue) {
      // only a fresh answer tells whether somebody has changed it elsewhere
      const current = await this.getOnline(name, siteId, CoreSitesReadingStrategy.ONLY_NETWORK).catch(() => local.onlinevalue);
      return current === local.onlinevalue ? local.value : this.keep(name, current, siteId);
    }
    return this.keep(name, await this.getOnline(name, siteId), siteId);
  }

  async getOnline(name: string, siteId?: string, readingStrategy?: CoreSitesReadingStrategy): Promise<string | null> {
    const site = await CoreSites.getSite(siteId);
    const { preferences } = await site.read<{ preferences: { value: string | null }[] }>('core_user_get_user_preferences', { name }, {
      cacheKey: this.getCacheKey(name),
      updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
    });
    return preferences[0]?.value ?? null;
  }

  async set(name: string, value: string, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    if (CoreNetwork.isOnline()) {
      try {
        await this.update([{ type: name, value }], undefined, undefined, siteId);
        await CoreUserOffline.setPreference(name, value, value, siteId);
        await CoreUtils.ignoreErrors(this.invalidate(name, siteId));
        return;
      } catch {
        // it is sent again later
      }
    }
    await CoreUserOffline.setPreference(name, value, undefined, siteId);
  }

  async update(preferences: CoreUserPreference[], disableNotifications?: boolean, userId?: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.write('core_user_update_user_preferences', {
      userid: userId || site.getUserId(),
      preferences: preferences.map(({ type, value }) => CoreUtils.notNullOrUndefined(value) ? { type, value } : { type }),
      ...disableNotifications !== undefined && { emailstop: disableNotifications ? 1 : 0 },
    }, { responseExpected: false });
  }

  async invalidate(name: string, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(this.getCacheKey(name));
  }

  getCacheKey(name: string): string {
    return `qzUser:preference:${name}`;
  }

  /** Remembers what the site has, for when it can't be asked. */
  private async keep(name: string, value: string | null, siteId: string): Promise<string | null> {
    if (!value) return null;
    await CoreUserOffline.setPreference(name, value, value, siteId);
    return value;
  }
}
