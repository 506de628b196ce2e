import { Injectable } from '@angular/core';
import { askSite, clearDoubts, sendInTurn } from '@/core/classes/arrived';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { type CoreSyncWrittenWork, describeWork } from '@/core/classes/sync-base';
import {
  CoreCourseActivitySyncBaseProvider,
  type CoreCourseActivityTable,
} from '@/core/features/course/classes/activity-sync';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import type { CoreFileUploaderStoreFilesResult } from '@/core/features/fileuploader/types';
import { CoreRatingSync } from '@/core/features/rating/services/rating-sync';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { type AddonModDataArrivedEntry, findArrived, hasArrived } from '../classes/has-arrived';
import { HAS_NEW_FILES, storeEdit } from '../classes/store-edit';
import {
  ADDON_MOD_DATA_AUTO_SYNCED,
  ADDON_MOD_DATA_COMPONENT,
  ADDON_MOD_DATA_SYNC_INTERVAL,
  AddonModDataEntryAction,
  type AddonModDataSyncedData,
} from '../constants';
import { asOnSite } from '../fields/file/stored-files';
import type {
  AddonModDataContents,
  AddonModDataDatabaseRecord,
  AddonModDataEditItem,
  AddonModDataSaveResult,
} from '../types';
import { AddonModData } from './data';
import { updateStoredEntry } from './data/update-stored';
import { AddonModDataHelper } from './data-helper';
import { AddonModDataOffline, type AddonModDataOfflineAction } from './data-offline';
import { ADDON_MOD_DATA_ENTRIES_TABLE, type AddonModDataEntryDBRecord } from './database';

export interface AddonModDataSyncResult {
  warnings: string[];
  /** Whether something was sent or deleted. */
  updated: boolean;
}

const ENTRIES: CoreCourseActivityTable<AddonModDataEntryDBRecord> = {
  table: ADDON_MOD_DATA_ENTRIES_TABLE,
  idColumn: 'dataid',
  getTexts: ({ fields }) =>
    readFields(fields).flatMap(({ subfield, value }) => {
      const typed = CoreTextUtils.parseJSON<unknown>(value || 'null', null);
      // those of subfields only tell the format of a text
      return typeof typed === 'number' && !subfield ? String(typed) : typed;
    }),
  getFolders: ({ dataid, entryid, fields }, siteId) =>
    Promise.all(
      readFields(fields).map(({ fieldid }) =>
        AddonModDataOffline.getEntryFieldFolder(dataid, entryid, fieldid, siteId),
      ),
    ),
};

/** The state of an entry during the synchronisation. */
interface SyncedEntry extends AddonModDataSyncResult {
  database: AddonModDataDatabaseRecord;
  siteId: string;
  /** Id of the entry on the device. */
  offlineId: number;
  /** Id of the entry on the site. The same as the other one until the site has the entry. */
  id: number;
  /** What the site has of it. */
  contents?: AddonModDataContents;
  /** For new entries: what the site has received earlier, although its answer was lost. */
  before?: AddonModDataArrivedEntry;
  /** The version of the fields that has arrived in this way, as JSON. */
  arrived?: string;
}

const { ADD, EDIT, DELETE, APPROVE, DISAPPROVE } = AddonModDataEntryAction;

/** Sends changes of entries that are stored on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModDataSyncProvider extends CoreCourseActivitySyncBaseProvider<AddonModDataSyncResult> {
  static readonly AUTO_SYNCED = ADDON_MOD_DATA_AUTO_SYNCED;

  override syncInterval = ADDON_MOD_DATA_SYNC_INTERVAL;
  protected override componentTranslatableString = 'data';
  protected override readonly tables = [ENTRIES];

  constructor() {
    super('AddonModDataSyncProvider');
  }

  hasDataToSync(dataId: number, siteId?: string): Promise<boolean> {
    return AddonModDataOffline.hasOfflineData(dataId, siteId);
  }

  /** @param force Whether to include databases that were synchronised only a short time ago. */
  async syncAllDatabases(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites(
      'all databases',
      async (id) => {
        const dataIds = new Set((await AddonModDataOffline.getAllEntries(id)).map(({ dataid }) => dataid));
        await CoreUtils.allPromises([
          ...[...dataIds].map(async (dataId) => {
            const result = await this.syncUnlessDeleted(dataId, id, () =>
              force ? this.syncDatabase(dataId, id) : this.syncDatabaseIfNeeded(dataId, id),
            );
            // the warnings are shown when the user opens the database
            if (result) await this.keepSyncWarnings(dataId, result.warnings, id);
            if (result?.updated)
              CoreEvents.trigger(ADDON_MOD_DATA_AUTO_SYNCED, { dataId, warnings: result.warnings }, id);
          }),
          this.syncRatings(undefined, force, id),
        ]);
      },
      siteId,
    );
  }

  async syncDatabaseIfNeeded(dataId: number, siteId?: string): Promise<AddonModDataSyncResult | undefined> {
    return (await this.isSyncNeeded(dataId, siteId)) ? this.syncDatabase(dataId, siteId) : undefined;
  }

  async syncDatabase(dataId: number, siteId = CoreSites.getCurrentSiteId()): Promise<AddonModDataSyncResult> {
    return this.startSync(
      dataId,
      siteId,
      async () => {
        const result: AddonModDataSyncResult = { warnings: [], updated: false };
        await CoreUtils.ignoreErrors(CoreCourseLogHelper.syncActivity(ADDON_MOD_DATA_COMPONENT, dataId, siteId));
        const actions = await AddonModDataOffline.getDatabaseEntries(dataId, siteId).catch(() => []);
        if (actions.length) await this.sendActions(dataId, actions, result, siteId);
        await CoreUtils.ignoreErrors(this.setSyncTime(dataId, siteId));
        return result;
      },
      ADDON_MOD_DATA_COMPONENT,
    );
  }

  /** To be called before an entry of the site is changed or deleted, which may be one that still waits. */
  async clearDoubts(dataId: number, siteId?: string): Promise<void> {
    await clearDoubts(await AddonModDataOffline.getDatabaseEntries(dataId, siteId), () =>
      this.syncDatabase(dataId, siteId),
    );
  }

  /** @param cmId Course module id. Without it, the ratings of all databases are sent. */
  async syncRatings(cmId?: number, force?: boolean, siteId?: string): Promise<AddonModDataSyncResult> {
    const sets = await CoreRatingSync.syncRatings('mod_data', 'entry', 'module', cmId, 0, force, siteId);
    const result: AddonModDataSyncResult = { warnings: [], updated: sets.some(({ updated }) => updated.length > 0) };
    await Promise.all(
      sets.map(async ({ itemSet: { courseId, instanceId }, updated, warnings }) => {
        const { id, name } = await AddonModData.getDatabase(courseId, instanceId, { siteId });
        await Promise.all(updated.map((entryId) => AddonModData.invalidateEntryData(id, entryId, siteId)));
        const refusals = warnings.map((warning) => this.getOfflineDataDeletedWarning(name, warning));
        result.warnings.push(...refusals);
        if (!cmId) await this.keepSyncWarnings(id, refusals, siteId);
      }),
    );
    return result;
  }

  private async sendActions(
    dataId: number,
    actions: AddonModDataOfflineAction[],
    result: AddonModDataSyncResult,
    siteId: string,
  ): Promise<void> {
    if (!CoreNetwork.isOnline()) throw new CoreNetworkError();
    const database = await AddonModData.getDatabaseById(actions[0].courseid, dataId, { siteId });
    const arrived = await findArrived(database, actions, siteId);
    try {
      await this.waitForChanges(
        dataId,
        result,
        sendInTurn([...new Set(actions.map(({ entryid }) => entryid))], (entryId) =>
          this.syncEntry(
            database,
            actions.filter(({ entryid }) => entryid === entryId),
            arrived.get(entryId),
            result,
            siteId,
          ),
        ),
        siteId,
      );
    } finally {
      // Also after a failure. The changes that were sent are no longer on the device, so the entries must be loaded
      // again.
      if (result.updated)
        await CoreUtils.ignoreErrors(AddonModData.invalidateContent(database.coursemodule, database.course, siteId));
    }
  }

  /** @param actions All stored changes of the entry, the oldest one first. */
  private async syncEntry(
    database: AddonModDataDatabaseRecord,
    actions: AddonModDataOfflineAction[],
    before: AddonModDataArrivedEntry | undefined,
    result: AddonModDataSyncResult,
    siteId: string,
  ): Promise<void> {
    const [{ entryid, timemodified }] = actions;
    const has = (...kinds: AddonModDataEntryAction[]) => actions.find(({ action }) => kinds.includes(action));
    const entry: SyncedEntry = {
      database,
      siteId,
      offlineId: entryid,
      id: entryid,
      before,
      warnings: [],
      updated: false,
    };
    const change = has(ADD, EDIT);
    const judgement = has(APPROVE, DISAPPROVE);

    let isDeleted = false;
    const obstacle = await this.findObstacle(entry, change, timemodified);
    // the entry is deleted already, which is what the user wants
    if (obstacle === 'gone' && has(DELETE)) {
      isDeleted = true;
      await updateStoredEntry(database.id, entryid, undefined, siteId);
      await this.forget(entry);
    } else if (obstacle) {
      const reason = Translate.instant('addon.mod_data.warningsubmissionmodified');
      const row = change && { ...change, fields: JSON.stringify(change.fields) };
      await this.keepRefusedWork(
        entry.warnings,
        database.name,
        reason,
        row ? await describeWork(ENTRIES, row, siteId) : { siteId, texts: [] },
      );
      await this.forget(entry);
    } else if (has(DELETE) && (await this.sendDeletion(entry))) {
      isDeleted = !entry.warnings.length;
      await this.forget(entry);
    } else {
      if (change) await this.sendContents(entry, change);
      if (judgement && change && entry.id > 0) {
        await this.sendChange(
          entry,
          database.name,
          () => AddonModData.sendJudgement(database.id, entryid, entry.id, database.course, siteId),
          () => Promise.resolve(),
          { siteId, texts: [] },
        );
      } else if (judgement && entry.id > 0) {
        const approve = judgement.action === APPROVE;
        await AddonModDataOffline.markAsSent(database.id, entry.offlineId, judgement.action, siteId);
        await this.sendAction(entry, judgement.action, () =>
          AddonModData.approveEntryOnline(entry.id, approve, siteId, database.id),
        );
      } else if (judgement) {
        // the site has refused the entry, so there is nothing to approve
        await this.forget(entry);
      }
    }
    if (!entry.updated) return;

    result.updated = true;
    const warning = entry.warnings.at(-1);
    if (warning && !result.warnings.includes(warning)) result.warnings.push(warning);
    await this.tell(entry, isDeleted, result.warnings);
  }

  /** Whether the entry was deleted on the site, or changed there after the change on the device. */
  private async findObstacle(
    synced: SyncedEntry,
    change: AddonModDataOfflineAction | undefined,
    time: number,
  ): Promise<'gone' | 'newer' | undefined> {
    const { id, database, siteId } = synced;
    if (id <= 0) return change ? undefined : 'gone';
    try {
      const options = { siteId, cmId: database.coursemodule, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
      const { entry } = await AddonModData.getEntry(database.id, id, options);
      synced.contents = entry.contents;
      if (entry.timemodified < Math.round(time / 1000)) return undefined;
      if (!change?.sentat || !(await hasArrived(database, entry, change, siteId))) return 'newer';
      // the entry on the site is only newer because this change has already arrived there
      synced.arrived = JSON.stringify(change.fields);
      return undefined;
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) return 'gone';
      throw error;
    }
  }

  /** Sends the latest version of the entry, unless the site has it already. */
  private async sendContents(entry: SyncedEntry, change: AddonModDataOfflineAction): Promise<void> {
    const { database, offlineId, siteId, before } = entry;
    if (before) entry.id = before.id;
    if (before?.isLatest) entry.arrived = JSON.stringify(change.fields);
    if (!entry.arrived) {
      await AddonModDataOffline.markAsSent(database.id, offlineId, change.action, siteId);
      await AddonModDataOffline.noteSent(database.id, offlineId, siteId);
    }
    await this.sendAction(entry, change.action, (row) => this.sendChangedEntry(entry, row));
  }

  /** Sends the latest version of a change. Answers false if the user has undone the change. */
  private async sendAction(
    entry: SyncedEntry,
    action: AddonModDataEntryAction,
    send: (row: AddonModDataEntryDBRecord) => Promise<void>,
  ): Promise<boolean> {
    const { database, siteId, offlineId } = entry;
    const outcome: AddonModDataSyncResult = { warnings: entry.warnings, updated: false };
    await this.sendStoredChange(
      outcome,
      database.name,
      { ...ENTRIES, siteId, key: { dataid: database.id, entryid: offlineId, action } },
      send,
    );
    entry.updated ||= outcome.updated;
    return outcome.updated;
  }

  /** A new entry is only on the site if it has arrived without an answer. */
  private async sendDeletion(entry: SyncedEntry): Promise<boolean> {
    const { database, id, offlineId, before, siteId } = entry;
    const entryId = before?.id ?? id;
    await AddonModDataOffline.markAsSent(database.id, offlineId, DELETE, siteId);
    return this.sendAction(entry, DELETE, async () => {
      if (entryId > 0) await AddonModData.deleteEntryOnline(entryId, siteId, database.id);
    });
  }

  private async sendChangedEntry(entry: SyncedEntry, record: AddonModDataEntryDBRecord): Promise<void> {
    const { database, siteId } = entry;
    const { fields: text, groupid } = record;
    const lost = await this.findValuesOfRemovedFields(entry, record);
    if (text !== entry.arrived) {
      const fields = await this.sendFiles(entry, readFields(text));
      // if the user has changed the entry while it was being sent, this is the second call, and the site has the entry
      // already
      const isNew = entry.id <= 0;
      const answer = await (isNew
        ? AddonModData.addEntryOnline(database.id, fields, groupid, siteId, entry.offlineId)
        : AddonModData.editEntryOnline(entry.id, fields, siteId));
      if (!(isNew ? answer.newentryid : answer.updated))
        throw new CoreWSError({ warningcode: 'notaccepted', message: explain(answer) });
      entry.id = answer.newentryid || entry.id;
    }
    const newIn = entry.offlineId > 0 ? undefined : groupid;
    await CoreUtils.ignoreErrors(storeEdit(database, entry.id, readFields(text), siteId, newIn));
    if (lost) await this.keepRefusedPart(entry.warnings, database.name, lost);
  }

  /** The site takes the entry without them, and doesn't say so. */
  private async findValuesOfRemovedFields(
    { database: { id, coursemodule: cmId }, siteId }: SyncedEntry,
    record: AddonModDataEntryDBRecord,
  ): Promise<CoreSyncWrittenWork | undefined> {
    const options = { cmId, siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    const [known] = await askSite(async () => [await AddonModData.getFields(id, options)]);
    const lost = readFields(record.fields).filter(({ fieldid }) => known?.every((field) => field.id !== fieldid));
    const work = await describeWork(ENTRIES, { ...record, fields: JSON.stringify(lost) }, siteId);
    const hasWords = work.texts.some((text) => !!text && typeof text === 'string');
    return hasWords || lost.some(({ value }) => HAS_NEW_FILES.test(value)) ? work : undefined;
  }

  /** Sends the files that are stored on the device. Replaces the references to them by the ids of their draft areas. */
  private async sendFiles(
    { database, offlineId, siteId, contents = {} }: SyncedEntry,
    fields: AddonModDataEditItem[],
  ): Promise<AddonModDataEditItem[]> {
    return Promise.all(
      fields.map(async (field) => {
        const stored = CoreTextUtils.parseJSON<Partial<CoreFileUploaderStoreFilesResult> | null>(
          field.value || 'null',
          null,
        );
        if (typeof stored !== 'object' || !stored || !('online' in stored || 'offline' in stored)) return field;
        const waiting = stored.offline
          ? await AddonModDataHelper.getStoredFiles(database.id, offlineId, field.fieldid, siteId)
          : [];
        const onSite = contents[field.fieldid]?.files;
        const files = [...(stored.online ?? []).map((file) => asOnSite(file, onSite)), ...waiting];
        const itemId = await AddonModDataHelper.uploadOrStoreFiles(
          database.id,
          0,
          offlineId,
          field.fieldid,
          files,
          false,
          siteId,
        );
        return { ...field, value: JSON.stringify(itemId) };
      }),
    );
  }

  private async forget(entry: SyncedEntry): Promise<void> {
    entry.updated = true;
    await AddonModDataOffline.deleteAllEntryActions(entry.database.id, entry.offlineId, entry.siteId);
  }

  private async tell(
    { database: { id: dataId }, id, offlineId, siteId }: SyncedEntry,
    isDeleted: boolean,
    warnings: string[],
  ): Promise<void> {
    await CoreUtils.allPromisesIgnoringErrors([
      AddonModData.invalidateEntryData(dataId, id, siteId),
      AddonModData.invalidateEntriesData(dataId, siteId),
    ]);
    const data: AddonModDataSyncedData = {
      dataId,
      entryId: id,
      warnings,
      ...(offlineId < 0 && { offlineEntryId: offlineId }),
      ...(isDeleted && { deleted: true }),
    };
    CoreEvents.trigger(ADDON_MOD_DATA_AUTO_SYNCED, data, siteId);
  }
}

export const AddonModDataSync = makeSingletonProxy(AddonModDataSyncProvider);

const readFields = (fields: string): AddonModDataEditItem[] =>
  CoreTextUtils.parseJSON<AddonModDataEditItem[]>(fields, []);

/** The reasons why the site has refused an entry. */
function explain({ generalnotifications = [], fieldnotifications = [] }: AddonModDataSaveResult): string {
  return [
    ...generalnotifications,
    ...fieldnotifications.map(
      ({ fieldname, notification }) => `${CoreTextUtils.escapeHTML(fieldname)}: ${notification}`,
    ),
  ].join(' ');
}
