import { Injectable } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';
import { type CoreUserPreferenceDBRecord, PREFERENCES_TABLE_NAME } from './user/schema';

/** Keeps the preferences that the site may not know yet. */
@Injectable({ providedIn: 'root' })
export class CoreUserOfflineProvider {
  /** Those that the site doesn't know yet. */
  async getChangedPreferences(siteId?: string): Promise<CoreUserPreferenceDBRecord[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecordsSelect(PREFERENCES_TABLE_NAME, 'value != onlinevalue OR onlinevalue IS NULL OR sent IS NOT NULL');
  }

  /** Rejects when nothing is kept of it. */
  async getPreference(name: string, siteId?: string): Promise<CoreUserPreferenceDBRecord> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecord(PREFERENCES_TABLE_NAME, { name });
  }

  /** @param onlineValue What the site has. Default: what it was last seen to have. */
  async setPreference(name: string, value: string, onlineValue?: string | null, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    const known = await this.getPreference(name, siteId).catch(() => undefined); // it may be the first one
    const onlinevalue = onlineValue !== undefined ? onlineValue : known?.onlinevalue ?? null;
    await db.insertRecord(PREFERENCES_TABLE_NAME, { name, value, onlinevalue, sent: known?.sent ?? null });
  }

  /** Notes that a value is on its way: from now on, the site may have it. */
  async addSentValue(name: string, value: string, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    const sent = getSentValues(await this.getPreference(name, siteId));
    await db.updateRecords(PREFERENCES_TABLE_NAME, { sent: JSON.stringify([...new Set([...sent, value])]) }, { name });
  }

  /** Notes what the site has got. A newer value of the user goes on waiting. */
  async setOnlineValue(name: string, onlinevalue: string, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.updateRecords(PREFERENCES_TABLE_NAME, { onlinevalue, sent: null }, { name });
  }

  /**
   * Takes over what the site has, unless the user has changed the preference since it was read.
   *
   * @param known What was stored when the site was asked.
   * @returns Whether it was taken over.
   */
  async adoptOnlineValue(name: string, value: string, known?: CoreUserPreferenceDBRecord, siteId?: string): Promise<boolean> {
    const db = await CoreSites.getSiteDb(siteId);
    const adopted = { name, value, onlinevalue: value, sent: null };
    if (known) return await db.updateRecords(PREFERENCES_TABLE_NAME, adopted, { ...known }) > 0;
    if (await this.getPreference(name, siteId).catch(() => undefined)) return false;
    await db.insertRecord(PREFERENCES_TABLE_NAME, adopted);
    return true;
  }
}

/** The values that the site may have got from here. */
export function getSentValues({ sent }: CoreUserPreferenceDBRecord): string[] {
  return CoreTextUtils.parseJSON<string[]>(sent || '[]', []);
}

export const CoreUserOffline = makeSingletonProxy(CoreUserOfflineProvider);
