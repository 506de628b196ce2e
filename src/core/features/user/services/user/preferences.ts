import { Injectable } from '@angular/core';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import type { CoreUserPreference } from '../../types';
import { CoreUserOffline, getSentValues } from '../user-offline';
import type { CoreUserPreferenceDBRecord } from './schema';

/** What the user prefers on a site, also while the site can't be reached. */
@Injectable({ providedIn: 'root' })
export class CoreUserPreferences {
  private lastSending: Promise<void> = Promise.resolve();

  async get(name: string, siteId = CoreSites.getCurrentSiteId()): Promise<string | null> {
    const local = await CoreUserOffline.getPreference(name, siteId).catch(() => undefined); // the site is asked first then
    if (local && !CoreNetwork.isOnline()) return local.value;

    if (!local) return this.keep(name, await this.getOnline(name, siteId), local, siteId);

    if (local.value !== local.onlinevalue || local.sent) {
      // only a fresh answer tells whether somebody has changed it elsewhere
      const current = await this.getOnline(name, siteId, CoreSitesReadingStrategy.ONLY_NETWORK).catch(() => local.onlinevalue);
      return isFromHere(current, local) ? local.value : this.keep(name, current, local, siteId);
    }
    // an old answer of the site may be older than what the user has set since
    return this.keep(name, await this.getOnline(name, siteId, undefined, { emergencyCache: false }).catch(() => local.value), local, siteId);
  }

  async getOnline(
    name: string, siteId?: string, readingStrategy?: CoreSitesReadingStrategy, preSets: CoreSiteWSPreSets = {},
  ): Promise<string | null> {
    const site = await CoreSites.getSite(siteId);
    const { preferences } = await site.read<{ preferences: { value: string | null }[] }>('core_user_get_user_preferences', { name }, {
      cacheKey: this.getCacheKey(name),
      updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      ...preSets,
    });
    return preferences[0]?.value ?? null;
  }

  async set(name: string, value: string, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    await CoreUserOffline.setPreference(name, value, undefined, siteId);
    if (CoreNetwork.isOnline()) await CoreUtils.ignoreErrors(this.sendStored(name, siteId)); // it is sent again later
  }

  /** Brings a value that waits to the site, unless somebody has changed it elsewhere meanwhile and wants it that way. */
  async sync(name: string, siteId: string): Promise<void> {
    const known = await CoreUserOffline.getPreference(name, siteId);
    const current = await this.getOnline(name, siteId, CoreSitesReadingStrategy.ONLY_NETWORK);
    const isOutdated = current !== null && !isFromHere(current, known);
    if (isOutdated && await CoreUserOffline.adoptOnlineValue(name, current, known, siteId)) return;
    await this.sendStored(name, siteId);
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

  /** Sends what the user wants now. One at a time, so that the last value is also the last one that the site gets. */
  private sendStored(name: string, siteId: string): Promise<void> {
    const send = async (): Promise<void> => {
      const { value } = await CoreUserOffline.getPreference(name, siteId);
      await CoreUserOffline.addSentValue(name, value, siteId);
      await this.update([{ type: name, value }], undefined, undefined, siteId);
      await CoreUserOffline.setOnlineValue(name, value, siteId);
      await CoreUtils.ignoreErrors(this.invalidate(name, siteId));
    };
    const sending = this.lastSending.then(send, send);
    this.lastSending = sending;
    return sending;
  }

  /** Remembers what the site has, for when it can't be asked, and answers what counts now. */
  private async keep(
    name: string, value: string | null, known: CoreUserPreferenceDBRecord | undefined, siteId: string,
  ): Promise<string | null> {
    if (!value) return null;
    const isKept = await CoreUserOffline.adoptOnlineValue(name, value, known, siteId);
    return isKept ? value : (await CoreUserOffline.getPreference(name, siteId)).value;
  }
}

/** Whether the site has what it was last seen to have, or what this device has sent since. */
function isFromHere(current: string | null, known: CoreUserPreferenceDBRecord): boolean {
  return current === known.onlinevalue || (current !== null && getSentValues(known).includes(current));
}
