import { Injectable } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { type CoreUserPreferenceDBRecord, PREFERENCES_TABLE_NAME } from './user/schema';

/** Keeps the preferences that the site may not know yet. */
@Injectable({ providedIn: 'root' })
export class CoreUserOfflineProvider {
  /** Those that the site doesn't know yet. */
  async getChangedPreferences(siteId?: string): Promise<CoreUserPreferenceDBRecord[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecordsSelect(PREFERENCES_TABLE_NAME, 'value != onlinevalue OR onlinevalue IS NULL');
  }

  /** Rejects when nothing is kept of it. */
  async getPreference(name: string, siteId?: string): Promise<CoreUserPreferenceDBRecord> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecord(PREFERENCES_TABLE_NAME, { name });
  }

  /** @param onlineValue What the site has. Default: what it was last seen to have. */
  async setPreference(name: string, value: string, onlineValue?: string | null, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    const onlinevalue = onlineValue !== undefined
      ? onlineValue
      : (await this.getPreference(name, siteId).catch(() => undefined))?.onlinevalue ?? null; // it may be the first one
    await db.insertRecord(PREFERENCES_TABLE_NAME, { name, value, onlinevalue });
  }

  /** Notes what the site has got. A newer value of the user goes on waiting. */
  async setOnlineValue(name: string, onlinevalue: string, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.updateRecords(PREFERENCES_TABLE_NAME, { onlinevalue }, { name });
  }

  /**
   * Takes over what the site has, unless the user has changed the preference since it was read.
   *
   * @param known What was stored when the site was asked.
   * @returns Whether it was taken over.
   */
  async adoptOnlineValue(name: string, value: string, known?: CoreUserPreferenceDBRecord, siteId?: string): Promise<boolean> {
    const db = await CoreSites.getSiteDb(siteId);
    const adopted = { name, value, onlinevalue: value };
    if (known) return await db.updateRecords(PREFERENCES_TABLE_NAME, adopted, { ...known }) > 0;
    if (await this.getPreference(name, siteId).catch(() => undefined)) return false;
    await db.insertRecord(PREFERENCES_TABLE_NAME, adopted);
    return true;
  }
}

export const CoreUserOffline = makeSingletonProxy(CoreUserOfflineProvider);
