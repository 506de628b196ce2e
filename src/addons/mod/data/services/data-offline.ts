import { Injectable } from '@angular/core';
import { getSendingTime, noteSent } from '@/core/classes/arrived';
import type { SQLiteDBRecordValues } from '@/core/classes/sqlitedb';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreFile } from '@/core/services/file';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CorePath } from '@/core/singletons/path';
import { AddonModDataEntryAction } from '../constants';
import type { AddonModDataEditItem } from '../types';
import { AddonModData } from './data';
import { ADDON_MOD_DATA_ENTRIES_TABLE, type AddonModDataEntryDBRecord, type AddonModDataOfflineAction } from './database';

export type { AddonModDataOfflineAction } from './database';

/** Keeps what was done with entries until the site knows of it. */
@Injectable({ providedIn: 'root' })
export class AddonModDataOfflineProvider {
  /**
   * Takes the place of an action of the same kind.
   *
   * @param entryId Nothing for a new entry, which gets an id of its own.
   * @param timemodified In milliseconds. Default: now, by the site's clock.
   */
  async saveEntry(
    dataId: number, entryId: number | undefined, action: AddonModDataEntryAction, courseId: number, groupId = 0,
    fields: AddonModDataEditItem[] = [], timemodified?: number, siteId?: string,
  ): Promise<AddonModDataEntryDBRecord> {
    const site = await CoreSites.getSite(siteId);
    const time = timemodified ?? CoreSiteClock.timeOfChange(site, entryId && entryId > 0 ? await this.getSeenTime(dataId, entryId, site.getId()) : 0);
    const key = { dataid: dataId, entryid: entryId ?? -time, action };
    const [replaced] = await site.getDb().getRecords<AddonModDataEntryDBRecord>(ADDON_MOD_DATA_ENTRIES_TABLE, key);
    const record: AddonModDataEntryDBRecord = {
      ...key, courseid: courseId, groupid: groupId, fields: JSON.stringify(fields), timemodified: time,
      sentat: replaced?.sentat ?? null, sent: replaced?.sent ?? null,
    };
    await site.getDb().insertRecord(ADDON_MOD_DATA_ENTRIES_TABLE, { ...record });
    return record;
  }

  /**
   * Remembers that an action is sent, or was: if nobody answers, the site may have it all the same.
   *
   * @param sentAt In seconds, by the site's clock. Default: now.
   */
  async markAsSent(dataId: number, entryId: number, action: AddonModDataEntryAction, siteId?: string, sentAt?: number): Promise<void> {
    const sentat = sentAt ?? await getSendingTime(siteId);
    await (await CoreSites.getSiteDb(siteId)).updateRecords(ADDON_MOD_DATA_ENTRIES_TABLE, { sentat }, { dataid: dataId, entryid: entryId, action });
  }

  /** Remembers what a new entry is that is sent, or was: the user may go on with it before anybody knows whether it has arrived. */
  async noteSent(dataId: number, entryId: number, siteId: string): Promise<void> {
    const change = await CoreUtils.ignoreErrors(this.getEntry(dataId, entryId, AddonModDataEntryAction.ADD, siteId));
    if (!change?.sentat) return;
    const fields = await Promise.all(change.fields.map((field) => this.nameFiles(change, field, siteId)));
    const key = { dataid: dataId, entryid: entryId, action: AddonModDataEntryAction.ADD };
    await noteSent({ siteId, table: ADDON_MOD_DATA_ENTRIES_TABLE, key }, { since: change.sentat, versions: [fields] });
  }

  /** Rejects when there is none. */
  async getEntry(dataId: number, entryId: number, action: AddonModDataEntryAction, siteId?: string): Promise<AddonModDataOfflineAction> {
    const db = await CoreSites.getSiteDb(siteId);
    return parseRecord(await db.getRecord<AddonModDataEntryDBRecord>(ADDON_MOD_DATA_ENTRIES_TABLE, { dataid: dataId, entryid: entryId, action }));
  }

  async getEntryActions(dataId: number, entryId: number, siteId?: string): Promise<AddonModDataOfflineAction[]> {
    return this.find({ dataid: dataId, entryid: entryId }, siteId);
  }

  /** Oldest first. */
  async getDatabaseEntries(dataId: number, siteId?: string): Promise<AddonModDataOfflineAction[]> {
    return this.find({ dataid: dataId }, siteId);
  }

  async getAllEntries(siteId?: string): Promise<AddonModDataOfflineAction[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return (await db.getAllRecords<AddonModDataEntryDBRecord>(ADDON_MOD_DATA_ENTRIES_TABLE)).map(parseRecord);
  }

  async hasOfflineData(dataId: number, siteId?: string): Promise<boolean> {
    const db = await CoreSites.getSiteDb(siteId);
    return CoreUtils.promiseWorks(db.recordExists(ADDON_MOD_DATA_ENTRIES_TABLE, { dataid: dataId }));
  }

  async deleteEntry(dataId: number, entryId: number, action: AddonModDataEntryAction, siteId?: string): Promise<void> {
    await this.deleteEntryFiles(dataId, entryId, action, siteId);
    await (await CoreSites.getSiteDb(siteId)).deleteRecords(ADDON_MOD_DATA_ENTRIES_TABLE, { dataid: dataId, entryid: entryId, action });
  }

  async deleteAllEntryActions(dataId: number, entryId: number, siteId?: string): Promise<void> {
    const actions = await this.getEntryActions(dataId, entryId, siteId);
    await Promise.all(actions.map(({ action }) => this.deleteEntry(dataId, entryId, action, siteId)));
  }

  /** Deletes files that were only copied to be sent. Those in the entry's own folders stay, as a newer action may need them. */
  async deleteEntryFiles(dataId: number, entryId: number, action: AddonModDataEntryAction, siteId?: string): Promise<void> {
    const stored = await CoreUtils.ignoreErrors(this.getEntry(dataId, entryId, action, siteId));
    const fields = (stored?.fields ?? []).filter(({ value }) => CoreTextUtils.parseJSON<{ offline?: number } | null>(value, null)?.offline);
    await CoreUtils.allPromisesIgnoringErrors(fields.map(async ({ fieldid }) => {
      CoreFileUploader.clearTmpFiles(await CoreFile.getDirectoryContents(await this.getEntryFieldFolder(dataId, entryId, fieldid, siteId)));
    }));
  }

  async getDatabaseFolder(dataId: number, siteId?: string): Promise<string> {
    return CorePath.concatenatePaths(CoreFile.getSiteFolder((await CoreSites.getSite(siteId)).getId()), `offlinedatabase/${dataId}`);
  }

  /** Where the files of one field of an entry wait. */
  async getEntryFieldFolder(dataId: number, entryId: number, fieldId: number, siteId?: string): Promise<string> {
    return CorePath.concatenatePaths(await this.getDatabaseFolder(dataId, siteId), `${entryId}_${fieldId}`);
  }

  /** When the entry had been changed that the user has seen, in seconds. */
  private async getSeenTime(dataId: number, entryId: number, siteId: string): Promise<number | undefined> {
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE };
    return (await CoreUtils.ignoreErrors(AddonModData.getEntry(dataId, entryId, options)))?.entry.timemodified;
  }

  /** Puts the names of files in the place of those that wait, which the user may exchange. */
  private async nameFiles({ dataid, entryid }: AddonModDataOfflineAction, field: AddonModDataEditItem, siteId: string): Promise<AddonModDataEditItem> {
    if (!CoreTextUtils.parseJSON<{ offline?: number } | null>(field.value, null)?.offline) return field;
    const files = await CoreFile.getDirectoryContents(await this.getEntryFieldFolder(dataid, entryid, field.fieldid, siteId)).catch(() => []);
    return { ...field, value: JSON.stringify({ online: files.map(({ name }) => ({ filename: name })), offline: 0 }) };
  }

  private async find(conditions: SQLiteDBRecordValues, siteId?: string): Promise<AddonModDataOfflineAction[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return (await db.getRecords<AddonModDataEntryDBRecord>(ADDON_MOD_DATA_ENTRIES_TABLE, conditions, 'timemodified')).map(parseRecord);
  }
}

export const AddonModDataOffline = makeSingletonProxy(AddonModDataOfflineProvider);

const parseRecord = (record: AddonModDataEntryDBRecord): AddonModDataOfflineAction =>
  ({ ...record, fields: CoreTextUtils.parseJSON<AddonModDataEditItem[]>(record.fields, []) });
