import { Injectable } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';
import { type CoreUserPreferenceDBRecord, PREFERENCES_TABLE_NAME } from './user/schema';

/** Stores preferences that the site may not have yet. */
@Injectable({ providedIn: 'root' })
export class CoreUserOfflineProvider {
  /** The preferences that still have to be sent. */
  async getChangedPreferences(siteId?: string): Promise<CoreUserPreferenceDBRecord[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecordsSelect(
      PREFERENCES_TABLE_NAME,
      'value != onlinevalue OR onlinevalue IS NULL OR sent IS NOT NULL',
    );
  }

  /** Rejects when the preference isn't stored. */
  async getPreference(name: string, siteId?: string): Promise<CoreUserPreferenceDBRecord> {
    const db = await CoreSites.getSiteDb(siteId);
    return db.getRecord(PREFERENCES_TABLE_NAME, { name });
  }

  /** @param onlineValue The value on the site. By default, the last known one. */
  async setPreference(name: string, value: string, onlineValue?: string | null, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    // fails when the preference isn't stored yet
    const known = await this.getPreference(name, siteId).catch(() => undefined);
    const onlinevalue = onlineValue !== undefined ? onlineValue : (known?.onlinevalue ?? null);
    await db.insertRecord(PREFERENCES_TABLE_NAME, { name, value, onlinevalue, sent: known?.sent ?? null });
  }

  /** Notes that a value is being sent. From now on, the site may have it. */
  async addSentValue(name: string, value: string, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    const sent = getSentValues(await this.getPreference(name, siteId));
    await db.updateRecords(PREFERENCES_TABLE_NAME, { sent: JSON.stringify([...new Set([...sent, value])]) }, { name });
  }

  /** Notes which value the site has now. If the user has changed the preference meanwhile, that change still waits. */
  async setOnlineValue(name: string, onlinevalue: string, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.updateRecords(PREFERENCES_TABLE_NAME, { onlinevalue, sent: null }, { name });
  }

  /**
   * Stores the value of the site, unless the user has changed the preference since it was requested.
   *
   * @param known The stored record from before the request.
   * @returns Whether the value was stored.
   */
  async adoptOnlineValue(
    name: string,
    value: string,
    known?: CoreUserPreferenceDBRecord,
    siteId?: string,
  ): Promise<boolean> {
    const db = await CoreSites.getSiteDb(siteId);
    const adopted = { name, value, onlinevalue: value, sent: null };
    if (known) return (await db.updateRecords(PREFERENCES_TABLE_NAME, adopted, { ...known })) > 0;
    if (await this.getPreference(name, siteId).catch(() => undefined)) return false;
    await db.insertRecord(PREFERENCES_TABLE_NAME, adopted);
    return true;
  }
}

/** The values that the site may have got from this device. */
export function getSentValues({ sent }: CoreUserPreferenceDBRecord): string[] {
  return CoreTextUtils.parseJSON<string[]>(sent || '[]', []);
}

export const CoreUserOffline = makeSingletonProxy(CoreUserOfflineProvider);
