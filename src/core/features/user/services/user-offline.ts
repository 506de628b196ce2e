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
}

export const CoreUserOffline = makeSingletonProxy(CoreUserOfflineProvider);
