import { Injectable } from '@angular/core';
import { beginSending, getSendingTime, noteSent, type Sent, withSent } from '@/core/classes/arrived';
import type { SQLiteDBRecordValues } from '@/core/classes/sqlitedb';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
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
import {
  ADDON_MOD_DATA_ENTRIES_TABLE,
  type AddonModDataEntryDBRecord,
  type AddonModDataOfflineAction,
} from './database';

export type { AddonModDataOfflineAction } from './database';

interface EntryChange {
  dataId: number;
  /** If it is missing, a new id for the device is created. */
  entryId?: number;
  action: AddonModDataEntryAction;
  courseId: number;
  groupId?: number;
  fields?: AddonModDataEditItem[];
  /** Time in milliseconds. Default: the current time of the site. */
  timemodified?: number;
  siteId?: string;
  /** Nothing if the change is only stored. */
  sent?: Sent<null>;
}

/** Stores changes of entries on the device until they are sent to the site. */
@Injectable({ providedIn: 'root' })
export class AddonModDataOfflineProvider {
  /** A change replaces an earlier one of the same kind for the same entry. */
  async toEntryRow({
    dataId,
    entryId,
    action,
    courseId,
    groupId = 0,
    fields = [],
    timemodified,
    siteId,
    sent,
  }: EntryChange): Promise<CoreWaitingRow<AddonModDataEntryDBRecord>> {
    const site = await CoreSites.getSite(siteId);
    const time =
      timemodified ??
      CoreSiteClock.timeOfChange(
        site,
        entryId && entryId > 0 ? await this.getSeenTime(dataId, entryId, site.getId()) : 0,
      );
    const key = { dataid: dataId, entryid: entryId ?? -time, action };
    const [replaced] = await site.getDb().getRecords<AddonModDataEntryDBRecord>(ADDON_MOD_DATA_ENTRIES_TABLE, key);
    const record: AddonModDataEntryDBRecord = {
      ...key,
      courseid: courseId,
      groupid: groupId,
      fields: JSON.stringify(fields),
      timemodified: time,
      sentat: sent?.since ?? replaced?.sentat ?? null,
      sent: replaced?.sent ?? null,
    };
    const row = toWaitingRow(site, ADDON_MOD_DATA_ENTRIES_TABLE, record);
    if (!sent || action !== AddonModDataEntryAction.ADD) return row;
    return withSent(row, { ...sent, versions: [await this.nameFiles({ ...record, fields }, site.getId())] });
  }

  async saveEntry(
    dataId: number,
    entryId: number | undefined,
    action: AddonModDataEntryAction,
    courseId: number,
    groupId?: number,
    fields?: AddonModDataEditItem[],
    timemodified?: number,
    siteId?: string,
  ): Promise<AddonModDataEntryDBRecord> {
    const change = { dataId, entryId, action, courseId, groupId, fields, timemodified, siteId };
    const row = await this.toEntryRow(change);
    await storeRows([row]);
    return row.record;
  }

  /** Records that a change is being sent. If no answer arrives, the site may have received it anyway. */
  async markAsSent(dataId: number, entryId: number, action: AddonModDataEntryAction, siteId?: string): Promise<void> {
    const sentat = await getSendingTime(siteId);
    const db = await CoreSites.getSiteDb(siteId);
    await db.updateRecords(ADDON_MOD_DATA_ENTRIES_TABLE, { sentat }, { dataid: dataId, entryid: entryId, action });
  }

  /**
   * Records which version of a new entry is being sent. If no answer arrives, the user may change the entry before the
   * app knows whether the site has received that version.
   */
  async noteSent(dataId: number, entryId: number, siteId: string): Promise<void> {
    const change = await CoreUtils.ignoreErrors(this.getEntry(dataId, entryId, AddonModDataEntryAction.ADD, siteId));
    if (!change) return;
    const key = { dataid: dataId, entryid: entryId, action: AddonModDataEntryAction.ADD };
    const sent = await beginSending(await this.nameFiles(change, siteId), siteId);
    await noteSent({ siteId, table: ADDON_MOD_DATA_ENTRIES_TABLE, key }, sent);
  }

  /** Rejects if there is no such change. */
  async getEntry(
    dataId: number,
    entryId: number,
    action: AddonModDataEntryAction,
    siteId?: string,
  ): Promise<AddonModDataOfflineAction> {
    const db = await CoreSites.getSiteDb(siteId);
    return parseRecord(
      await db.getRecord<AddonModDataEntryDBRecord>(ADDON_MOD_DATA_ENTRIES_TABLE, {
        dataid: dataId,
        entryid: entryId,
        action,
      }),
    );
  }

  async getEntryActions(dataId: number, entryId: number, siteId?: string): Promise<AddonModDataOfflineAction[]> {
    return this.find({ dataid: dataId, entryid: entryId }, siteId);
  }

  /** All changes for a database, the oldest one first. */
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

  /**
   * Whether the site may have a new entry that still waits. Changes of the site's entries wait with it then: the next sync
   * would not recognize a changed one, and send it once again.
   */
  async hasDoubts(dataId: number, siteId?: string): Promise<boolean> {
    return (await this.getDatabaseEntries(dataId, siteId)).some(({ sent }) => sent);
  }

  async deleteEntry(dataId: number, entryId: number, action: AddonModDataEntryAction, siteId?: string): Promise<void> {
    await this.deleteEntryFiles(dataId, entryId, action, siteId);
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(ADDON_MOD_DATA_ENTRIES_TABLE, { dataid: dataId, entryid: entryId, action });
  }

  async deleteAllEntryActions(dataId: number, entryId: number, siteId?: string): Promise<void> {
    const actions = await this.getEntryActions(dataId, entryId, siteId);
    await Promise.all(actions.map(({ action }) => this.deleteEntry(dataId, entryId, action, siteId)));
  }

  /**
   * Deletes copies of files that were only made for sending them. Files in the folders of the entry are kept, as a
   * later change may need them.
   */
  async deleteEntryFiles(
    dataId: number,
    entryId: number,
    action: AddonModDataEntryAction,
    siteId?: string,
  ): Promise<void> {
    const stored = await CoreUtils.ignoreErrors(this.getEntry(dataId, entryId, action, siteId));
    const fields = (stored?.fields ?? []).filter(
      ({ value }) => CoreTextUtils.parseJSON<{ offline?: number } | null>(value, null)?.offline,
    );
    await CoreUtils.allPromisesIgnoringErrors(
      fields.map(async ({ fieldid }) => {
        CoreFileUploader.clearTmpFiles(
          await CoreFile.getDirectoryContents(await this.getEntryFieldFolder(dataId, entryId, fieldid, siteId)),
        );
      }),
    );
  }

  async getDatabaseFolder(dataId: number, siteId?: string): Promise<string> {
    return CorePath.concatenatePaths(
      CoreFile.getSiteFolder((await CoreSites.getSite(siteId)).getId()),
      `offlinedatabase/${dataId}`,
    );
  }

  /** The folder for files of a field that are not sent yet. */
  async getEntryFieldFolder(dataId: number, entryId: number, fieldId: number, siteId?: string): Promise<string> {
    return CorePath.concatenatePaths(await this.getDatabaseFolder(dataId, siteId), `${entryId}_${fieldId}`);
  }

  /** When the version of the entry that the user has seen was last changed, in seconds. */
  private async getSeenTime(dataId: number, entryId: number, siteId: string): Promise<number | undefined> {
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE };
    return (await CoreUtils.ignoreErrors(AddonModData.getEntry(dataId, entryId, options)))?.entry.timemodified;
  }

  /**
   * The content of an entry, with the names of stored files in place of the references to them, as the user can replace
   * the files themselves later.
   */
  private async nameFiles(
    { dataid, entryid, fields }: AddonModDataOfflineAction,
    siteId: string,
  ): Promise<AddonModDataEditItem[]> {
    return Promise.all(
      fields.map(async (field) => {
        if (!CoreTextUtils.parseJSON<{ offline?: number } | null>(field.value, null)?.offline) return field;
        const files = await CoreFile.getDirectoryContents(
          await this.getEntryFieldFolder(dataid, entryid, field.fieldid, siteId),
        ).catch(() => []);
        const online = files.map(({ name }) => ({ filename: name }));
        return { ...field, value: JSON.stringify({ online, offline: 0 }) };
      }),
    );
  }

  private async find(conditions: SQLiteDBRecordValues, siteId?: string): Promise<AddonModDataOfflineAction[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return (
      await db.getRecords<AddonModDataEntryDBRecord>(ADDON_MOD_DATA_ENTRIES_TABLE, conditions, 'timemodified')
    ).map(parseRecord);
  }
}

export const AddonModDataOffline = makeSingletonProxy(AddonModDataOfflineProvider);

const parseRecord = (record: AddonModDataEntryDBRecord): AddonModDataOfflineAction => ({
  ...record,
  fields: CoreTextUtils.parseJSON<AddonModDataEditItem[]>(record.fields, []),
});
