import { Injectable } from '@angular/core';
import { noteSent, type Sent } from '@/core/classes/arrived';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import { type CoreWaitingRow, storeRows, toWaitingRow } from '@/core/classes/waiting-row';
import { CoreFile } from '@/core/services/file';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CorePath } from '@/core/singletons/path';
import {
  ADDON_MOD_GLOSSARY_ENTRY_ADDED,
  ADDON_MOD_GLOSSARY_ENTRY_DELETED,
  ADDON_MOD_GLOSSARY_ENTRY_UPDATED,
} from '../constants';
import type { AddonModGlossaryEntryOptions } from '../types';
import {
  ADDON_MOD_GLOSSARY_OFFLINE_TABLE,
  type AddonModGlossaryOfflineEntry,
  type AddonModGlossaryOfflineEntryDBRecord,
} from './database';

export type { AddonModGlossaryOfflineEntry } from './database';

/** Which stored entry is meant, with the concept that it has by now. */
export type AddonModGlossaryOfflineEntryKey = Pick<
  AddonModGlossaryOfflineEntry,
  'glossaryid' | 'courseid' | 'concept' | 'timecreated'
>;

/** What the user writes of an entry. */
export type AddonModGlossaryWrittenEntry = Pick<
  AddonModGlossaryOfflineEntry,
  'concept' | 'definition' | 'options' | 'attachments'
>;

/** What an entry was when it was sent. */
export interface AddonModGlossaryVersion {
  concept: string;
  definition: string;
  /** All else that the user can change; JSON. */
  more: string;
}

/** Keeps entries until the site has them. Where no user is given, the site's own is meant. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossaryOfflineProvider {
  /** @param timecreated In milliseconds. */
  async toEntryRow(
    glossaryId: number,
    concept: string,
    definition: string,
    courseId: number,
    timecreated: number,
    options?: AddonModGlossaryEntryOptions,
    attachments?: CoreFileUploaderStoreFilesResult,
    siteId?: string,
    userId?: number,
  ): Promise<CoreWaitingRow<AddonModGlossaryOfflineEntryDBRecord>> {
    const site = await CoreSites.getSite(siteId);
    const record: AddonModGlossaryOfflineEntryDBRecord = {
      glossaryid: glossaryId,
      courseid: courseId,
      concept,
      definition,
      definitionformat: 'html',
      userid: userId ?? site.getUserId(),
      timecreated,
      options: JSON.stringify(options ?? {}),
      attachments: attachments ? JSON.stringify(attachments) : null,
    };
    return toWaitingRow(site, ADDON_MOD_GLOSSARY_OFFLINE_TABLE, record);
  }

  /**
   * Stores an entry, in the place of one with the same glossary, concept and time. Answers false, as the entry was not
   * sent.
   */
  async addOfflineEntry(...entry: Parameters<AddonModGlossaryOfflineProvider['toEntryRow']>): Promise<false> {
    const row = await this.toEntryRow(...entry);
    await storeRows([row]);
    const { glossaryid: glossaryId, timecreated } = row.record;
    CoreEvents.trigger(ADDON_MOD_GLOSSARY_ENTRY_ADDED, { glossaryId, timecreated }, row.siteId);
    return false;
  }

  /**
   * Rejects when there is no such entry, so that nobody takes it for changed. Without attachments, those that are
   * stored stay.
   */
  async updateOfflineEntry(
    { glossaryid, courseid, concept: oldConcept, timecreated }: AddonModGlossaryOfflineEntryKey,
    concept: string,
    definition: string,
    options?: AddonModGlossaryEntryOptions,
    attachments?: CoreFileUploaderStoreFilesResult,
  ): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    const key = { glossaryid, courseid, concept: oldConcept, timecreated, userid: site.getUserId() };
    const updated = await site.getDb().updateRecords(
      ADDON_MOD_GLOSSARY_OFFLINE_TABLE,
      {
        concept,
        definition,
        definitionformat: 'html',
        options: JSON.stringify(options ?? {}),
        ...(attachments && { attachments: JSON.stringify(attachments) }),
      },
      key,
    );
    // without a text, so that each page shows its own message
    if (!updated) throw new CoreError('');
    CoreEvents.trigger(ADDON_MOD_GLOSSARY_ENTRY_UPDATED, { glossaryId: glossaryid, timecreated });
  }

  /** Remembers what is sent of an entry: if nobody answers, the site may have it all the same. */
  async noteSent(
    glossaryid: number,
    timecreated: number,
    sent: Sent<AddonModGlossaryVersion>,
    siteId: string,
  ): Promise<void> {
    await noteSent({ siteId, table: ADDON_MOD_GLOSSARY_OFFLINE_TABLE, key: { glossaryid, timecreated } }, sent);
  }

  /** Rejects when there is none, with an error without a text, so that each page shows its own message. */
  async getOfflineEntry(
    glossaryId: number,
    timecreated: number,
    siteId?: string,
  ): Promise<AddonModGlossaryOfflineEntry> {
    const db = await CoreSites.getSiteDb(siteId);
    const key = { glossaryid: glossaryId, timecreated };
    const [entry] = await db.getRecords<AddonModGlossaryOfflineEntryDBRecord>(ADDON_MOD_GLOSSARY_OFFLINE_TABLE, key);
    if (!entry) throw new CoreError('');
    return parseOfflineEntry(entry);
  }

  async getGlossaryOfflineEntries(
    glossaryId: number,
    siteId?: string,
    userId?: number,
  ): Promise<AddonModGlossaryOfflineEntry[]> {
    const site = await CoreSites.getSite(siteId);
    const conditions = { glossaryid: glossaryId, userid: userId ?? site.getUserId() };
    return (
      await site.getDb().getRecords<AddonModGlossaryOfflineEntryDBRecord>(ADDON_MOD_GLOSSARY_OFFLINE_TABLE, conditions)
    ).map(parseOfflineEntry);
  }

  /** Answers those of all users of the site who use this device. */
  async getAllOfflineEntries(siteId?: string): Promise<AddonModGlossaryOfflineEntry[]> {
    const db = await CoreSites.getSiteDb(siteId);
    return (await db.getAllRecords<AddonModGlossaryOfflineEntryDBRecord>(ADDON_MOD_GLOSSARY_OFFLINE_TABLE)).map(
      parseOfflineEntry,
    );
  }

  /**
   * To be called in place of `deleteOfflineEntry` when the entry was sent without an answer: the site may have it. Without
   * a definition, it stays until a sync has deleted it there.
   */
  async markAsDeleted({ glossaryid: glossaryId, timecreated }: AddonModGlossaryOfflineEntry): Promise<void> {
    const db = await CoreSites.getSiteDb();
    const key = { glossaryid: glossaryId, timecreated };
    await db.updateRecords(ADDON_MOD_GLOSSARY_OFFLINE_TABLE, { definition: '', attachments: null }, key);
    CoreEvents.trigger(ADDON_MOD_GLOSSARY_ENTRY_DELETED, { glossaryId, timecreated });
  }

  /** The attached files stay on the device. */
  async deleteOfflineEntry(glossaryId: number, timecreated: number, siteId?: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.deleteRecords(ADDON_MOD_GLOSSARY_OFFLINE_TABLE, { glossaryid: glossaryId, timecreated });
    CoreEvents.trigger(ADDON_MOD_GLOSSARY_ENTRY_DELETED, { glossaryId, timecreated });
  }

  /** @param timecreated Of the entry that is being changed, which may keep its concept. */
  async isConceptUsed(glossaryId: number, concept: string, timecreated?: number, siteId?: string): Promise<boolean> {
    try {
      const db = await CoreSites.getSiteDb(siteId);
      const entries = await db.getRecords<{ timecreated: number }>(ADDON_MOD_GLOSSARY_OFFLINE_TABLE, {
        glossaryid: glossaryId,
        concept,
      });
      return entries.length > 1 || entries.some((entry) => !timecreated || entry.timecreated !== timecreated);
    } catch {
      // the site checks the concept again when it gets the entry
      return false;
    }
  }

  async getGlossaryFolder(glossaryId: number, siteId?: string): Promise<string> {
    return CorePath.concatenatePaths(
      CoreFile.getSiteFolder((await CoreSites.getSite(siteId)).getId()),
      `offlineglossary/${glossaryId}`,
    );
  }

  /** Where the files of an entry lie until they are sent. */
  async getEntryFolder(glossaryId: number, concept: string, timecreated: number, siteId?: string): Promise<string> {
    // without the slash of a concept such as "TCP/IP", which would make two folders
    const name = `newentry_${CoreTextUtils.removeSpecialCharactersForFiles(concept)}_${timecreated}`;
    return CorePath.concatenatePaths(await this.getGlossaryFolder(glossaryId, siteId), name);
  }
}

export const AddonModGlossaryOffline = makeSingletonProxy(AddonModGlossaryOfflineProvider);

export const toVersion = ({
  concept,
  definition,
  options,
  attachments,
}: AddonModGlossaryWrittenEntry): AddonModGlossaryVersion => ({
  concept,
  definition,
  more: JSON.stringify([options, attachments]),
});

/** An entry as it is stored, made ready for use. */
export function parseOfflineEntry({
  options,
  attachments,
  sent,
  ...entry
}: AddonModGlossaryOfflineEntryDBRecord): AddonModGlossaryOfflineEntry {
  return {
    ...entry,
    options: CoreTextUtils.parseJSON<AddonModGlossaryEntryOptions>(options, {}),
    ...(attachments && { attachments: JSON.parse(attachments) as CoreFileUploaderStoreFilesResult }),
    ...(sent && { sent }),
  };
}
