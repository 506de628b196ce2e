/*
 * Sends the glossary entries and ratings that were stored while they could not reach the site, and
 * collects warnings about what was refused. A sync of one glossary reads its stored entries, sends
 * them in turn through sendEntry, then invalidates the lists if something changed and records the
 * time. Before an entry goes out, its row is marked as sent, so that a later sync can look for it
 * on the site instead of adding it twice. Syncs, their times and the kept warnings share one id,
 * made of the glossary and the user.
 */
import { Injectable } from '@angular/core';
import { beginSending, cannotDelete, clearDoubts, confirm, getSent, sendInTurn } from '@/core/classes/arrived';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import {
  CoreCourseActivitySyncBaseProvider,
  type CoreCourseActivityTable,
} from '@/core/features/course/classes/activity-sync';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreFileUploader } from '@/core/features/fileuploader/services/fileuploader';
import { CoreRatingSync } from '@/core/features/rating/services/rating-sync';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { findArrived } from '../classes/has-arrived';
import {
  ADDON_MOD_GLOSSARY_AUTO_SYNCED,
  ADDON_MOD_GLOSSARY_COMPONENT,
  ADDON_MOD_GLOSSARY_ENTRY_DELETED,
  ADDON_MOD_GLOSSARY_SYNC_INTERVAL,
} from '../constants';
import {
  ADDON_MOD_GLOSSARY_OFFLINE_TABLE,
  type AddonModGlossaryOfflineEntry,
  type AddonModGlossaryOfflineEntryDBRecord,
} from './database';
import { AddonModGlossary } from './glossary';
import { AddonModGlossaryHelper } from './glossary-helper';
import { AddonModGlossaryOffline, parseOfflineEntry, toVersion } from './glossary-offline';

/**
 * Filled in while a sync runs rather than built at its end, so what was done before a failure is
 * still known when the lists are invalidated.
 */
export interface AddonModGlossarySyncResult {
  warnings: string[];
  /** Whether something was sent, or dropped. */
  updated: boolean;
}

/**
 * Describes the table of waiting entries to the base class. sendEntry spreads the same object and
 * adds the site and the key of one row.
 */
const ENTRIES: CoreCourseActivityTable<AddonModGlossaryOfflineEntryDBRecord> = {
  table: ADDON_MOD_GLOSSARY_OFFLINE_TABLE,
  idColumn: 'glossaryid',
  getTexts: ({ concept, definition }) => [concept, definition],
  // The folder name contains the concept, so it has to come from the row as it is stored now.
  getFolders: async ({ glossaryid, concept, timecreated }, siteId) => [
    await AddonModGlossaryOffline.getEntryFolder(glossaryid, concept, timecreated, siteId),
  ],
};

/** Sends entries and ratings that wait on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModGlossarySyncProvider extends CoreCourseActivitySyncBaseProvider<AddonModGlossarySyncResult> {
  static readonly AUTO_SYNCED = ADDON_MOD_GLOSSARY_AUTO_SYNCED;

  override syncInterval = ADDON_MOD_GLOSSARY_SYNC_INTERVAL;
  protected override componentTranslatableString = 'glossary';
  protected override readonly tables = [ENTRIES];

  constructor() {
    super('AddonModGlossarySyncProvider');
  }

  /** @param force Whether to sync also what was synced a moment ago. */
  async syncAllGlossaries(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites(
      'all glossaries',
      (id) => CoreUtils.allPromises([this.syncEntriesOfSite(force, id), this.syncRatings(undefined, force, id)]),
      siteId,
    );
  }

  async syncGlossaryEntriesIfNeeded(
    glossaryId: number,
    userId?: number,
    siteId?: string,
  ): Promise<AddonModGlossarySyncResult | undefined> {
    // Without a user, both this id and the sync below fall back to the current one, so the check
    // and the sync use the same id.
    const isNeeded = await this.isSyncNeeded(this.getGlossarySyncId(glossaryId, userId), siteId);
    return isNeeded ? this.syncGlossaryEntries(glossaryId, userId, siteId) : undefined;
  }

  async syncGlossaryEntries(
    glossaryId: number,
    userId = CoreSites.getCurrentSiteUserId(),
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonModGlossarySyncResult> {
    const syncId = this.getGlossarySyncId(glossaryId, userId);
    return this.startSync(
      syncId,
      siteId,
      async () => {
        const result: AddonModGlossarySyncResult = { warnings: [], updated: false };
        await CoreUtils.ignoreErrors(
          CoreCourseLogHelper.syncActivity(ADDON_MOD_GLOSSARY_COMPONENT, glossaryId, siteId),
        );

        const entries = await AddonModGlossaryOffline.getGlossaryOfflineEntries(glossaryId, siteId, userId).catch(
          () => [],
        );
        // Being offline is an error only when there is something to send. With no entries, the
        // sync goes on and records its time.
        if (entries.length && !CoreNetwork.isOnline()) throw new CoreNetworkError();
        try {
          await this.waitForChanges(
            syncId,
            result,
            sendInTurn(entries, (entry) => this.sendEntry(entry, result, siteId)),
            siteId,
          );
        } finally {
          // Also after a failure: the entries that were sent before it are no longer stored as waiting, so the lists
          // have to be read from the site to show them.
          if (result.updated)
            await CoreUtils.ignoreErrors(this.invalidateLists(entries[0].courseid, glossaryId, siteId));
        }
        // Not reached when sending throws, so a failed sync doesn't count as done.
        await CoreUtils.ignoreErrors(this.setSyncTime(syncId, siteId));
        return result;
      },
      ADDON_MOD_GLOSSARY_COMPONENT,
    );
  }

  /** To be called before an entry of the site is changed or deleted, which may be one that still waits. */
  async clearDoubts(glossaryId: number): Promise<void> {
    // Without a site and a user, this reads the entries of the current site's user, which are the
    // same ones that the sync below sends by default.
    const waiting = await AddonModGlossaryOffline.getGlossaryOfflineEntries(glossaryId);
    await clearDoubts(waiting, () => this.syncGlossaryEntries(glossaryId));
  }

  /** @param cmId Id of the course module. Without it, those of all glossaries. */
  async syncRatings(cmId?: number, force?: boolean, siteId?: string): Promise<AddonModGlossarySyncResult> {
    const results = await CoreRatingSync.syncRatings('mod_glossary', 'entry', 'module', cmId, 0, force, siteId);
    const all: AddonModGlossarySyncResult = {
      warnings: [],
      updated: results.some(({ updated }) => updated.length > 0),
    };
    // The glossaries are handled side by side, so their warnings are added in the order in which
    // they finish.
    await Promise.all(
      results.map(async ({ itemSet, updated, warnings }) => {
        await Promise.all(updated.map((entryId) => AddonModGlossary.invalidateEntry(entryId, siteId)));
        // Leaves before the glossary is fetched, as its name is needed for warnings only.
        if (!warnings.length) return;
        const { id, name } = await AddonModGlossary.getGlossary(itemSet.courseId, itemSet.instanceId, { siteId });
        const refusals = warnings.map((warning) => this.getOfflineDataDeletedWarning(name, warning));
        all.warnings.push(...refusals);
        // With a cmId the caller gets the warnings in the result. Without one they are kept under
        // the id of their glossary, with the user of the given site, which needn't be the current
        // site.
        if (!cmId)
          await this.keepSyncWarnings(
            this.getGlossarySyncId(id, (await CoreSites.getSite(siteId)).getUserId()),
            refusals,
            siteId,
          );
      }),
    );
    return all;
  }

  /**
   * Glossary 7 and user 3 give "glossary#7#3". Whatever stores or reads a sync time or warnings
   * must build the id here, or it won't find them.
   */
  getGlossarySyncId(glossaryId: number, userId = CoreSites.getCurrentSiteUserId()): string {
    return `glossary#${glossaryId}#${userId}`;
  }

  private async syncEntriesOfSite(force: boolean, siteId: string): Promise<void> {
    const entries = CoreUtils.uniqueArray(await AddonModGlossaryOffline.getAllOfflineEntries(siteId), 'glossaryid');
    await CoreUtils.allPromises(
      entries.map(async ({ glossaryid: glossaryId, userid: userId }) => {
        const result = await this.syncUnlessDeleted(glossaryId, siteId, () =>
          force
            ? this.syncGlossaryEntries(glossaryId, userId, siteId)
            : this.syncGlossaryEntriesIfNeeded(glossaryId, userId, siteId),
        );
        // the glossary shows them when it is opened
        if (result) await this.keepSyncWarnings(this.getGlossarySyncId(glossaryId, userId), result.warnings, siteId);
        // There is no result when the sync wasn't needed, and no event when nothing changed.
        if (result?.updated)
          CoreEvents.trigger(ADDON_MOD_GLOSSARY_AUTO_SYNCED, { glossaryId, userId, warnings: result.warnings }, siteId);
      }),
    );
  }

  private async sendEntry(
    waiting: AddonModGlossaryOfflineEntry,
    result: AddonModGlossarySyncResult,
    siteId: string,
  ): Promise<void> {
    const { glossaryid, timecreated } = waiting;
    // This has to be stored before the request: if the answer gets lost, the mark is all that
    // tells the next sync to look for the entry on the site.
    await AddonModGlossaryOffline.noteSent(
      glossaryid,
      timecreated,
      await beginSending(toVersion(waiting), siteId),
      siteId,
    );
    // The key leaves out the concept, as updateOfflineEntry can change it while the entry waits;
    // the time stays the same.
    const change = { ...ENTRIES, siteId, key: { glossaryid, timecreated } };
    let sentConcept = waiting.concept;
    // Reads the entry as it was before the mark above, so it tells whether an earlier sync tried
    // to send it. The stored row has a mark by now.
    let isUnsent = !waiting.sent;
    const name = CoreTextUtils.escapeHTML(sentConcept); // the warning is shown as HTML
    const isGone = await this.sendStoredChange(result, name, change, async (record) => {
      const entry = parseOfflineEntry(record);
      const { concept, definition, options } = entry;
      sentConcept = concept;
      // what was never sent can't be there, but the site may just have got an equal one
      const arrived = isUnsent ? undefined : await findArrived(entry, getSent(entry), siteId);
      // Should this function run again for the same entry, the first run may have reached the
      // site, so the next one has to look there.
      isUnsent = false;
      // An empty definition is what markAsDeleted leaves. If the entry never arrived, there is
      // nothing to delete on the site and no request is made.
      if (!definition) {
        if (!arrived) return;
        if (!(await AddonModGlossary.canDeleteEntries(siteId))) throw cannotDelete();
        await AddonModGlossary.deleteEntry(glossaryid, arrived.id, siteId);
        return;
      }
      // The site already has this very version, so returning normally is enough.
      if (arrived?.isLatest) return;
      // what has arrived may have files that the user has removed since
      const draftId = entry.attachments || arrived ? await this.uploadAttachments(entry, siteId) : 0;
      // An entry that arrived without an answer and was edited afterwards is updated under the id
      // found on the site; adding it would make a second one.
      if (arrived)
        await AddonModGlossary.updateEntry(glossaryid, arrived.id, concept, definition, options, draftId, siteId);
      else {
        const id = await AddonModGlossary.addEntryOnline(glossaryid, concept, definition, options, draftId, siteId);
        await confirm(ADDON_MOD_GLOSSARY_OFFLINE_TABLE, id, siteId, { timecreated });
      }
    });
    // While the row remains, its files are still needed for the next attempt.
    if (!isGone) return;
    // Uses the concept of the record that was sent last: if "Atom" became "Atoms" meanwhile, the
    // folder is named after "Atoms".
    await AddonModGlossaryHelper.deleteStoredFiles(glossaryid, sentConcept, timecreated, siteId);
    CoreEvents.trigger(ADDON_MOD_GLOSSARY_ENTRY_DELETED, { glossaryId: glossaryid, timecreated }, siteId);
  }

  private async uploadAttachments(
    { glossaryid, concept, timecreated, attachments }: AddonModGlossaryOfflineEntry,
    siteId: string,
  ): Promise<number> {
    const folder = await AddonModGlossaryOffline.getEntryFolder(glossaryid, concept, timecreated, siteId);
    // Stays undefined for an entry without attachments, and the folder isn't read then.
    const files = attachments && (await CoreFileUploader.getStoredFilesFromOfflineFilesObject(attachments, folder));
    return CoreFileUploader.uploadOrReuploadFiles(files, ADDON_MOD_GLOSSARY_COMPONENT, glossaryid, siteId);
  }

  private async invalidateLists(courseId: number, glossaryId: number, siteId: string): Promise<void> {
    // The lists are invalidated by the glossary itself, not by its id, so it has to be fetched
    // first. The caller ignores a failure here, as the entries have been sent by then.
    const glossary = await AddonModGlossary.getGlossaryById(courseId, glossaryId, { siteId });
    await AddonModGlossary.invalidateGlossaryEntries(glossary, true, siteId);
  }
}

export const AddonModGlossarySync = makeSingletonProxy(AddonModGlossarySyncProvider);
