import { Injectable } from '@angular/core';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate } from '@/core/classes/site/invalidate';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import type { CoreUserPreference } from '../../types';
import { CoreUserOffline, getSentValues } from '../user-offline';
import type { CoreUserPreferenceDBRecord } from './schema';

/** The preferences of a user on a site. They also work without a connection. */
@Injectable({ providedIn: 'root' })
export class CoreUserPreferences {
  private lastSending: Promise<void> = Promise.resolve();

  async get(name: string, siteId = CoreSites.getCurrentSiteId()): Promise<string | null> {
    // if this fails, the site is asked
    const local = await CoreUserOffline.getPreference(name, siteId).catch(() => undefined);
    if (local && !CoreNetwork.isOnline()) return local.value;

    if (!local) return this.keep(name, await this.getOnline(name, siteId), local, siteId);

    if (local.value !== local.onlinevalue || local.sent) {
      // only a fresh answer shows whether the preference was changed on another device
      const current = await this.getOnline(name, siteId, CoreSitesReadingStrategy.ONLY_NETWORK).catch(
        () => local.onlinevalue,
      );
      return isFromHere(current, local) ? local.value : this.keep(name, current, local, siteId);
    }
    // a stored answer of the site may be older than the last change of the user
    return this.keep(
      name,
      await this.getOnline(name, siteId, undefined, { emergencyCache: false }).catch(() => local.value),
      local,
      siteId,
    );
  }

  async getOnline(
    name: string,
    siteId?: string,
    readingStrategy?: CoreSitesReadingStrategy,
    preSets: CoreSiteWSPreSets = {},
  ): Promise<string | null> {
    const site = await CoreSites.getSite(siteId);
    const { preferences } = await site.read<{ preferences: { value: string | null }[] }>(
      'core_user_get_user_preferences',
      { name },
      {
        cacheKey: this.getCacheKey(name),
        updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
        ...preSets,
      },
    );
    return preferences[0]?.value ?? null;
  }

  async set(name: string, value: string, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    await CoreUserOffline.setPreference(name, value, undefined, siteId);
    // if this fails, the value is sent later
    if (CoreNetwork.isOnline()) await CoreUtils.ignoreErrors(this.sendStored(name, siteId));
  }

  /** Sends a stored value, unless the preference was changed on another device meanwhile. Then that change is kept. */
  async sync(name: string, siteId: string): Promise<void> {
    const known = await CoreUserOffline.getPreference(name, siteId);
    const current = await this.getOnline(name, siteId, CoreSitesReadingStrategy.ONLY_NETWORK);
    const isOutdated = current !== null && !isFromHere(current, known);
    if (isOutdated && (await CoreUserOffline.adoptOnlineValue(name, current, known, siteId))) return;
    await this.sendStored(name, siteId);
  }

  async update(
    preferences: CoreUserPreference[],
    disableNotifications?: boolean,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.write(
      'core_user_update_user_preferences',
      {
        userid: userId || site.getUserId(),
        preferences: preferences.map(({ type, value }) =>
          CoreUtils.notNullOrUndefined(value) ? { type, value } : { type },
        ),
        ...(disableNotifications !== undefined && { emailstop: disableNotifications ? 1 : 0 }),
      },
      { responseExpected: false },
    );
  }

  async invalidate(name: string, siteId?: string): Promise<void> {
    await invalidate(this.getCacheKey(name), siteId);
  }

  getCacheKey(name: string): string {
    return `qzUser:preference:${name}`;
  }

  /** Sends the latest value. Only one request runs at a time, so that the site always gets the last value last. */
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

  /** Stores the value of the site for times without a connection. Answers the value that is valid now. */
  private async keep(
    name: string,
    value: string | null,
    known: CoreUserPreferenceDBRecord | undefined,
    siteId: string,
  ): Promise<string | null> {
    if (!value) return null;
    const isKept = await CoreUserOffline.adoptOnlineValue(name, value, known, siteId);
    return isKept ? value : (await CoreUserOffline.getPreference(name, siteId)).value;
  }
}

/** Whether the value on the site is the last known one, or was sent from this device since. */
function isFromHere(current: string | null, known: CoreUserPreferenceDBRecord): boolean {
  return current === known.onlinevalue || (current !== null && getSentValues(known).includes(current));
}
