/*
 * Sends attempts from the device to the site, for one package or for those that have something
 * left on the device. A sync first sends views and recovers interrupted results, then compares the
 * attempt numbers of both sides, finds places for those that both have, and sends what may follow
 * the last attempt of the site. What it finds on the way goes in a SyncState to finishSync, which
 * refreshes the stored data after a change, notes the time and works out whether an attempt was
 * finished. The background sync goes through the same steps package by package and announces the
 * results with an event.
 */
import { Injectable } from '@angular/core';
import {
  CoreCourseActivitySyncBaseProvider,
  type CoreCourseActivityTable,
} from '@/core/features/course/classes/activity-sync';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { ADDON_MOD_SCORM_AUTO_SYNCED, ADDON_MOD_SCORM_COMPONENT, ADDON_MOD_SCORM_SYNC_INTERVAL } from '../constants';
import type {
  AddonModScormAttemptCount,
  AddonModScormAutoSyncData,
  AddonModScormRecord,
  AddonModScormSyncResult,
} from '../types';
import {
  ADDON_MOD_SCORM_ATTEMPTS_TABLE,
  ADDON_MOD_SCORM_PLAYING_TABLE,
  ADDON_MOD_SCORM_TRACKS_TABLE,
} from './database';
import { AddonModScormPrefetchHandler } from './handlers/prefetch';
import { AddonModScorm } from './scorm';
import { AddonModScormOffline } from './scorm-offline';
import { AddonModScormPlayback } from './scorm-playback';
import { AddonModScormCollisions } from './scorm-sync/collisions';
import { syncAttempt } from './scorm-sync/send';

/**
 * The tables whose rows are deleted with the activity. No texts are kept for the user, as what packages store is not
 * made to be read.
 */
const TABLES = [ADDON_MOD_SCORM_ATTEMPTS_TABLE, ADDON_MOD_SCORM_TRACKS_TABLE, ADDON_MOD_SCORM_PLAYING_TABLE].map(
  (table): CoreCourseActivityTable => ({ table, idColumn: 'scormid' }),
);

/** What a sync has found, for its end. */
interface SyncState {
  warnings: string[];
  lastOnline?: number;
  /** Whether the last attempt on the site was finished before. */
  wasFinished?: boolean;
  /**
   * Missing if the device had no attempts. Then finishSync doesn't ask for the attempts again.
   */
  initialCount?: AddonModScormAttemptCount;
  updated: boolean;
}

/** Sends the attempts that were made on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModScormSyncProvider extends CoreCourseActivitySyncBaseProvider<AddonModScormSyncResult> {
  static readonly AUTO_SYNCED = ADDON_MOD_SCORM_AUTO_SYNCED;

  override syncInterval = ADDON_MOD_SCORM_SYNC_INTERVAL;
  protected override componentTranslatableString = 'scorm';
  protected override readonly tables = TABLES;

  constructor() {
    super('AddonModScormSyncProvider');
  }

  /** @param force Whether to sync also those that were synced a moment ago. */
  async syncAllScorms(siteId?: string, force = false): Promise<void> {
    await this.syncOnSites('all SCORMs', (id) => this.syncAllScormsFunc(force, id), siteId);
  }

  /**
   * Besides what the base class checks, interrupted results or attempts that have changed since
   * the last sync are enough to make one due.
   */
  override async isSyncNeeded(scormId: number, siteId = CoreSites.getCurrentSiteId()): Promise<boolean> {
    return (
      (await super.isSyncNeeded(scormId, siteId)) ||
      (await AddonModScormPlayback.getInterrupted(siteId)).some(({ scormid }) => scormid === scormId) ||
      this.hasChangedSinceSync(scormId, await AddonModScormOffline.getAttempts(scormId, siteId), siteId)
    );
  }

  /**
   * Answers undefined if no sync is due, which the background sync takes as nothing to tell.
   */
  async syncScormIfNeeded(scorm: AddonModScormRecord, siteId?: string): Promise<AddonModScormSyncResult | undefined> {
    return (await this.isSyncNeeded(scorm.id, siteId)) ? this.syncScorm(scorm, siteId) : undefined;
  }

  async syncScorm(
    scorm: AddonModScormRecord,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<AddonModScormSyncResult> {
    // The sync runs under the same component and id with which the player blocks a package, so it
    // rejects while somebody plays.
    return this.startSync(scorm.id, siteId, () => this.performSyncScorm(scorm, siteId), ADDON_MOD_SCORM_COMPONENT);
  }

  /** Tells the user that the site has refused results, and keeps what they have written in them. */
  async keepRefusedResults(
    { id, name }: AddonModScormRecord,
    texts: readonly unknown[],
    error: unknown,
    siteId: string,
  ): Promise<void> {
    const warnings: string[] = [];
    await this.keepRefusedWork(warnings, name, error, { siteId, texts });
    await this.keepSyncWarnings(id, warnings, siteId);
  }

  protected async syncAllScormsFunc(force: boolean, siteId: string): Promise<void> {
    const attempts = await AddonModScormOffline.getAllAttempts(siteId);
    const interrupted = await AddonModScormPlayback.getInterrupted(siteId);
    // A package may have several attempts and interrupted results as well, but is to be synced
    // once.
    const scorms = CoreUtils.uniqueArray<{ scormid: number; courseid: number }>(
      [...attempts, ...interrupted],
      'scormid',
    );
    await CoreUtils.allPromises(
      scorms.map(async ({ scormid, courseid }) => {
        // Passed over without an error, as syncScorm would reject and make the whole background
        // sync look failed.
        if (CoreSync.holdsUp(ADDON_MOD_SCORM_COMPONENT, scormid, siteId)) return;

        const result = await this.syncUnlessDeleted(scormid, siteId, async () => {
          const scorm = await AddonModScorm.getScormById(courseid, scormid, { siteId });
          return force ? this.syncScorm(scorm, siteId) : this.syncScormIfNeeded(scorm, siteId);
        });
        if (!result) return;
        // if nothing has changed, the sync that starts when the package is opened gives the same warnings
        if (result.updated) await this.keepSyncWarnings(scormid, result.warnings, siteId);
        const data: AddonModScormAutoSyncData = { scormId: scormid, ...result };
        CoreEvents.trigger(ADDON_MOD_SCORM_AUTO_SYNCED, data, siteId);
      }),
    );
  }

  protected async performSyncScorm(scorm: AddonModScormRecord, siteId: string): Promise<AddonModScormSyncResult> {
    const { id, coursemodule: cmId, maxattempt } = scorm;
    // views that can't be sent wait for the next sync
    await CoreUtils.ignoreErrors(CoreCourseLogHelper.syncActivity(ADDON_MOD_SCORM_COMPONENT, id, siteId));
    // This comes before the attempts are counted, so that the count includes whatever the recovery
    // does to them.
    await AddonModScormPlayback.recover(scorm, siteId);

    // A stored list could lack attempts made elsewhere, and their numbers would then pass for free
    // ones.
    const options = { cmId, siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    const initialCount = await AddonModScorm.getAttemptCount(id, options);
    if (!initialCount.offline.length) return this.finishSync(scorm, siteId, { warnings: [], updated: false });

    // Relies on the list being in ascending order. 0 stands for a site without attempts: nothing
    // collides with it, and it counts as finished, so that attempt 1 can be sent.
    const lastOnline = initialCount.online.at(-1) ?? 0;
    // With 1, 2 and 3 on the site and 2 and 4 on the device, 2 collides and 4 doesn't.
    const collisions = initialCount.offline.filter((attempt) => attempt <= lastOnline);
    const wasFinished = !lastOnline || !(await AddonModScorm.isAttemptIncomplete(id, lastOnline, options));
    const state: SyncState = { warnings: [], lastOnline, wasFinished, initialCount, updated: false };
    const warnIncomplete = (): void =>
      void state.warnings.push(Translate.instant('addon.mod_scorm.warningsynconlineincomplete'));
    // With collisions the sync goes on even if the last attempt is unfinished, since the device
    // may have the rest of that very attempt.
    if (!collisions.length && !wasFinished) {
      warnIncomplete();
      return this.finishSync(scorm, siteId, state);
    }

    let offline = initialCount.offline,
      canGoOn = wasFinished;
    if (collisions.length) {
      // This renumbers and deletes attempts in the store, so the list from before is out of date
      // afterwards and has to be read again.
      state.warnings = await new AddonModScormCollisions(id, cmId, lastOnline, offline, siteId).treat(collisions);
      offline = (await AddonModScormOffline.getAttempts(id, siteId)).map(({ attempt }) => attempt);
      // the last attempt goes on with the results from the device
      canGoOn ||= offline.includes(lastOnline);
    }
    // If the last attempt of the site is an unfinished 2 and the device has 1 and 3, then 1 goes
    // on under its number, while 3 has to wait until 2 is finished.
    const sendable = offline.filter((attempt) => canGoOn || attempt <= lastOnline);
    // A limit of 0 means none. Attempts above the limit stay on the device, and the warning below
    // doesn't count them.
    const changes = sendable
      .filter((attempt) => !maxattempt || attempt <= maxattempt)
      .map((attempt) => syncAttempt(id, attempt, cmId, siteId));
    await this.waitForChanges(id, state, changes, siteId);
    if (sendable.length < offline.length) warnIncomplete();
    // Counts as updated even if nothing was sent, as treating the collisions may have deleted or
    // moved attempts.
    return this.finishSync(scorm, siteId, { ...state, updated: true });
  }

  protected async finishSync(
    { id, coursemodule: cmId }: AddonModScormRecord,
    siteId: string,
    { warnings, updated, initialCount, lastOnline, wasFinished }: SyncState,
  ): Promise<AddonModScormSyncResult> {
    if (updated) {
      await CoreUtils.ignoreErrors(AddonModScorm.invalidateAllScormData(id, siteId));
      await this.prefetchInstanceAfterUpdate(AddonModScormPrefetchHandler, id, siteId);
    }
    // Set also when there was nothing to send or the attempts have to wait. A failure to store the
    // time doesn't spoil the result.
    await CoreUtils.ignoreErrors(this.setSyncTime(id, siteId));

    const result: AddonModScormSyncResult = { warnings, attemptFinished: false, updated };
    if (!initialCount) return result;
    const { online } = await AddonModScorm.getAttemptCount(id, { cmId, siteId });
    // The stored list of attempts includes the new ones. Without their data, the package would not open offline.
    const added = online.slice(initialCount.online.length);
    // A failure here costs no results, as they have been sent already, so it is ignored.
    await CoreUtils.ignoreErrors(
      Promise.all(added.map((attempt) => AddonModScorm.getScormUserData(id, attempt, { cmId, siteId }))),
    );
    // With attempts 1 and 2 before and 1, 2 and 3 now, one was added, which counts as finished. If
    // the number is the same, what matters is whether the last attempt was unfinished before and
    // is finished now. One that was finished already changes nothing.
    if (online.length > initialCount.online.length) {
      result.attemptFinished = true;
    } else if (!wasFinished && lastOnline) {
      result.attemptFinished = !(await AddonModScorm.isAttemptIncomplete(id, lastOnline, {
        cmId,
        siteId,
        readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
      }));
    }
    return result;
  }
}

export const AddonModScormSync = makeSingletonProxy(AddonModScormSyncProvider);
