import { Injectable } from '@angular/core';
import { CoreFilepool } from '@/core/services/filepool';
import { CorePackageResults, type CorePackageSource } from '@/core/services/package-results';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import type { Commit } from '@/device/content-frame/messages';
import { type AddonModScormPlayResults, readResults } from '../classes/frame-messages';
import { ADDON_MOD_SCORM_COMPONENT, AddonModScormPlayEvent } from '../constants';
import type {
  AddonModScormDataMap,
  AddonModScormPlayEventData,
  AddonModScormRecord,
  AddonModScormTrack,
} from '../types';
import { ADDON_MOD_SCORM_PLAYING_TABLE, type AddonModScormPlayingRow } from './database';
import { AddonModScorm } from './scorm';
import { AddonModScormHelper } from './scorm-helper';
import { AddonModScormOffline } from './scorm-offline';
import { joinResults } from './scorm-playback/join-results';
import { getWrittenTexts } from './scorm-playback/written-texts';
import { AddonModScormSync } from './scorm-sync';

const OPERATION = 'player';
/** Time for a package to say its last words after its frame has gone, in milliseconds. */
const LAST_WORDS = 500;

interface Playing {
  players: number;
  /** What is being stored. */
  saving: Set<Promise<void>>;
  hasFailed: boolean;
}

/**
 * Stores what packages say while they play, and after it: a package often says the most important things when its page
 * goes.
 */
@Injectable({ providedIn: 'root' })
export class AddonModScormPlaybackProvider {
  private readonly playing = new Map<string, Playing>();
  /** Attempts on their way to the device. */
  private readonly conversions = new Map<string, Promise<void>>();
  private readonly logger = CoreLogger.getInstance('AddonModScormPlaybackProvider');

  /** Keeps syncs away from a package while somebody plays it. */
  block({ id }: AddonModScormRecord, siteId: string): void {
    const key = `${siteId}#${id}`;
    const playing = this.playing.get(key) ?? { players: 0, saving: new Set(), hasFailed: false };
    playing.players++;
    this.playing.set(key, playing);
    CoreSync.blockOperation(ADDON_MOD_SCORM_COMPONENT, id, OPERATION, siteId);
  }

  /** Lets go of a package once its last words are stored. */
  async release(scorm: AddonModScormRecord, siteId: string): Promise<void> {
    const { id } = scorm;
    const key = `${siteId}#${id}`;
    const playing = this.playing.get(key);
    if (!playing) return;
    await CoreUtils.wait(LAST_WORDS);
    await CorePackageResults.whenDealtWith();
    // another player has opened the same package
    if (--playing.players) return;

    this.playing.delete(key);
    CoreSync.unblockOperation(ADDON_MOD_SCORM_COMPONENT, id, OPERATION, siteId);
    if (playing.hasFailed || (await CorePackageResults.hasLeft(sourceOf(scorm, siteId)).catch(() => true))) return;
    await CoreUtils.ignoreErrors(
      CoreSites.getSiteDb(siteId).then((db) => db.deleteRecords(ADDON_MOD_SCORM_PLAYING_TABLE, { scormid: id })),
    );
  }

  /** Remembers that a package may hold results from now on. */
  async remember({ id, course, moduleurl = '' }: AddonModScormRecord, siteId: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    await db.insertRecord<AddonModScormPlayingRow>(ADDON_MOD_SCORM_PLAYING_TABLE, {
      scormid: id,
      courseid: course,
      moduleurl,
    });
  }

  /** Packages that were being played when the app ended. */
  async getInterrupted(siteId: string): Promise<AddonModScormPlayingRow[]> {
    const db = await CoreSites.getSiteDb(siteId);
    const rows = await db.getAllRecords<AddonModScormPlayingRow>(ADDON_MOD_SCORM_PLAYING_TABLE);
    return rows.filter(({ scormid }) => !this.playing.has(`${siteId}#${scormid}`));
  }

  /**
   * Brings what was said before the app ended to the attempt, unless that has gone on elsewhere since. Never fails: then
   * it stays for the next time.
   *
   * @param isOpening Whether somebody is about to play the package. Then the attempt goes on on the device if the site
   * can't be reached.
   */
  async recover(scorm: AddonModScormRecord, siteId: string, isOpening = false): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    const key = { scormid: scorm.id };
    const [row] = await db.getRecords<AddonModScormPlayingRow>(ADDON_MOD_SCORM_PLAYING_TABLE, key);
    if (!row) return;
    const folder = await CoreFilepool.getPackageDirPathByUrl(siteId, row.moduleurl);
    const isComplete = await CorePackageResults.recover(sourceOf(scorm, siteId), folder, async (left) => {
      const results = left.map((commit) => readResults(commit.results));
      for (const attempt of CoreUtils.uniqueArray(results.map((result) => result.attempt)))
        await this.restore(
          scorm,
          attempt,
          results.filter((result) => result.attempt === attempt),
          siteId,
          isOpening,
        );
    });
    if (isComplete) await db.deleteRecords(ADDON_MOD_SCORM_PLAYING_TABLE, key);
  }

  /**
   * Takes what a package says. Resolved when the device keeps it.
   *
   * @param isLeft Whether it is from before the package was opened.
   */
  async take(scorm: AddonModScormRecord, commit: Commit, isLeft: boolean, siteId: string): Promise<void> {
    const source = sourceOf(scorm, siteId);
    if (isLeft) await CorePackageResults.keep(source, commit);
    else await CorePackageResults.take(source, commit, () => this.store(scorm, commit.results, siteId));
  }

  /**
   * Stores results of a package, on the site or else on the device, and then tells the player what the package wants.
   * Each waits for those before it.
   */
  async store(scorm: AddonModScormRecord, results: unknown, siteId: string): Promise<void> {
    const playing = this.playing.get(`${siteId}#${scorm.id}`);
    const before = [...(playing?.saving ?? [])];
    const saving = Promise.allSettled(before).then(() => this.save(scorm, results, siteId));
    playing?.saving.add(saving);
    try {
      await saving;
    } catch (error) {
      if (playing) playing.hasFailed = true;
      throw error;
    } finally {
      playing?.saving.delete(saving);
    }
  }

  /** Resolved when all that a package has said is stored. Answers whether there was something to wait for. */
  async whenStored({ id }: AddonModScormRecord, siteId: string): Promise<boolean> {
    const saving = [...(this.playing.get(`${siteId}#${id}`)?.saving ?? [])];
    await Promise.allSettled(saving);
    return saving.length > 0;
  }

  /** Makes sure that an attempt is on the device, to go on with it there. */
  async keepOffline(scorm: AddonModScormRecord, attempt: number, siteId: string): Promise<void> {
    const key = `${siteId}#${scorm.id}#${attempt}`;
    const convert = async (): Promise<void> => {
      if (await this.isOnDevice(scorm, attempt, siteId)) return;
      // the player may have gone, and a copy must not miss what a sync sends at the same time
      await CoreSync.whileBlocked(ADDON_MOD_SCORM_COMPONENT, scorm.id, key, siteId, async () => {
        await AddonModScormSync.waitForSync(scorm.id, siteId);
        await AddonModScormHelper.convertAttemptToOffline(scorm, attempt, siteId);
      });
    };
    const conversion = this.conversions.get(key) ?? convert().finally(() => this.conversions.delete(key));
    this.conversions.set(key, conversion);
    await conversion;
  }

  private async save(scorm: AddonModScormRecord, results: unknown, siteId: string): Promise<void> {
    const { scoId, attempt, tracks, values, events } = readResults(results);
    if (!(await this.isPossible(scorm, scoId, attempt, siteId))) {
      // only logged, as packages can send anything
      this.logger.error(`Package ${scorm.id} has no part ${scoId} in attempt ${attempt}`);
      return;
    }

    const data: AddonModScormPlayEventData = { scormId: scorm.id, scoId, attempt };
    await this.saveTracks(scorm, data, tracks, values, siteId, () =>
      CoreEvents.trigger(AddonModScormPlayEvent.GO_OFFLINE, data, siteId),
    );
    events.forEach((name) => CoreEvents.trigger(name, data, siteId));
  }

  /**
   * @param onFailure Called if the site doesn't take the values, before the attempt goes on on the device. Throws if it
   * must not.
   */
  private async saveTracks(
    scorm: AddonModScormRecord,
    { scoId, attempt }: AddonModScormPlayEventData,
    tracks: AddonModScormTrack[],
    values: AddonModScormDataMap,
    siteId: string,
    onFailure: (error: unknown) => void,
  ): Promise<void> {
    const userData = { [scoId]: { scoid: scoId, userdata: values, defaultdata: {} } };
    const store = (offline: boolean): Promise<void> =>
      AddonModScorm.saveTracks(scoId, attempt, tracks, scorm, offline, userData, siteId);
    if (await this.isOnDevice(scorm, attempt, siteId)) {
      await store(true);
    } else if (tracks.length) {
      await store(false).catch(async (error: unknown) => {
        onFailure(error);
        await this.keepOffline(scorm, attempt, siteId);
        await store(true);
      });
    }
  }

  /** @param results What was left of one attempt. */
  private async restore(
    scorm: AddonModScormRecord,
    attempt: number,
    results: AddonModScormPlayResults[],
    siteId: string,
    isOpening: boolean,
  ): Promise<void> {
    const { id: scormId, coursemodule: cmId } = scorm;
    const { ONLY_NETWORK, PREFER_NETWORK } = CoreSitesReadingStrategy;
    const offline = await this.isOnDevice(scorm, attempt, siteId);
    const readingStrategy = offline ? undefined : isOpening ? PREFER_NETWORK : ONLY_NETWORK;
    const data = await AddonModScorm.getScormUserData(scormId, attempt, { cmId, offline, siteId, readingStrategy });
    for (const scoId of CoreUtils.uniqueArray(results.map((result) => result.scoId))) {
      if (!(await this.isPossible(scorm, scoId, attempt, siteId, readingStrategy))) continue;
      const ofPart = results.filter((result) => result.scoId === scoId);
      const tracks = joinResults(data[scoId]?.userdata ?? {}, ofPart);
      const { values } = ofPart.at(-1)!;
      await this.saveTracks(scorm, { scormId, scoId, attempt }, tracks, values, siteId, (error) => {
        if (!isOpening || CoreUtils.isWebServiceError(error)) throw error;
      }).catch(async (error: unknown) => {
        if (!CoreUtils.isWebServiceError(error)) throw error;
        await AddonModScormSync.keepRefusedResults(scorm, getWrittenTexts(tracks), error, siteId);
      });
    }
  }

  private async isOnDevice({ id }: AddonModScormRecord, attempt: number, siteId: string): Promise<boolean> {
    return (await AddonModScormOffline.getAttempts(id, siteId)).some((stored) => stored.attempt === attempt);
  }

  /** A package may only speak for itself, and for attempts that there are, or that begin. */
  private async isPossible(
    { id, coursemodule: cmId }: AddonModScormRecord,
    scoId: number,
    attempt: number,
    siteId: string,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<boolean> {
    const scos = await AddonModScorm.getScos(id, { cmId, siteId });
    if (!scos.some((sco) => sco.id === scoId) || !(attempt > 0)) return false;
    const { lastAttempt } = await AddonModScorm.getAttemptCount(id, { cmId, siteId, readingStrategy });
    return attempt <= lastAttempt.num + 1;
  }
}

const sourceOf = ({ id }: AddonModScormRecord, siteId: string): CorePackageSource => ({ siteId, name: `scorm#${id}` });

export const AddonModScormPlayback = makeSingletonProxy(AddonModScormPlaybackProvider);
