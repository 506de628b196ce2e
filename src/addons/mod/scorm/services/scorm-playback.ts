import { Injectable } from '@angular/core';
import { CoreFilepool } from '@/core/services/filepool';
import { fetchLeftResults } from '@/core/services/iframe-utils/content-frames';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { readResults } from '../classes/frame-messages';
import { ADDON_MOD_SCORM_COMPONENT, AddonModScormPlayEvent } from '../constants';
import type { AddonModScormPlayEventData, AddonModScormRecord } from '../types';
import { ADDON_MOD_SCORM_PLAYING_TABLE, type AddonModScormPlayingRow } from './database';
import { AddonModScorm } from './scorm';
import { AddonModScormHelper } from './scorm-helper';
import { AddonModScormOffline } from './scorm-offline';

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
 * goes. What it has said is kept beside it until it is stored here, so that nothing is lost when the app ends in
 * between.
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
  async release({ id }: AddonModScormRecord, siteId: string): Promise<void> {
    const key = `${siteId}#${id}`;
    const playing = this.playing.get(key);
    if (!playing) return;
    await CoreUtils.wait(LAST_WORDS);
    await Promise.allSettled(playing.saving);
    // another player has opened the same package
    if (--playing.players) return;

    this.playing.delete(key);
    CoreSync.unblockOperation(ADDON_MOD_SCORM_COMPONENT, id, OPERATION, siteId);
    if (playing.hasFailed) return;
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

  /** Stores what a package still holds from the last time. Never fails: then it stays there for the next time. */
  async recover(scorm: AddonModScormRecord, siteId: string): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    const key = { scormid: scorm.id };
    const [row] = await db.getRecords<AddonModScormPlayingRow>(ADDON_MOD_SCORM_PLAYING_TABLE, key);
    if (!row) return;
    try {
      let hasFailed = false;
      await fetchLeftResults(await CoreFilepool.getPackageDirUrlByUrl(siteId, row.moduleurl), async (results) => {
        await this.store(scorm, results, siteId, false).catch((error: unknown) => {
          hasFailed = true;
          throw error;
        });
      });
      if (!hasFailed) await db.deleteRecords(ADDON_MOD_SCORM_PLAYING_TABLE, key);
    } catch (error) {
      this.logger.error('Error fetching results that were left', error);
    }
  }

  /**
   * Stores results of a package, on the site or else on the device, and then tells the player what the package wants.
   *
   * @param isPlaying Whether there is a player to be told.
   */
  async store(scorm: AddonModScormRecord, results: unknown, siteId: string, isPlaying = true): Promise<void> {
    const playing = this.playing.get(`${siteId}#${scorm.id}`);
    const saving = this.save(scorm, results, siteId, isPlaying);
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
      if (!(await this.isOnDevice(scorm, attempt, siteId)))
        await AddonModScormHelper.convertAttemptToOffline(scorm, attempt, siteId);
    };
    const conversion = this.conversions.get(key) ?? convert().finally(() => this.conversions.delete(key));
    this.conversions.set(key, conversion);
    await conversion;
  }

  private async save(scorm: AddonModScormRecord, results: unknown, siteId: string, isPlaying: boolean): Promise<void> {
    const { scoId, attempt, tracks, values, events } = readResults(results);
    if (!(await this.isPossible(scorm, scoId, attempt, siteId))) {
      // only logged, as packages can send anything
      this.logger.error(`Package ${scorm.id} has no part ${scoId} in attempt ${attempt}`);
      return;
    }

    const data: AddonModScormPlayEventData = { scormId: scorm.id, scoId, attempt };
    const userData = { [scoId]: { scoid: scoId, userdata: values, defaultdata: {} } };
    const store = (offline: boolean): Promise<void> =>
      AddonModScorm.saveTracks(scoId, attempt, tracks, scorm, offline, userData, siteId);
    if (await this.isOnDevice(scorm, attempt, siteId)) {
      await store(true);
    } else if (tracks.length) {
      await store(false).catch(async () => {
        if (isPlaying) CoreEvents.trigger(AddonModScormPlayEvent.GO_OFFLINE, data, siteId);
        await this.keepOffline(scorm, attempt, siteId);
        await store(true);
      });
    }
    if (isPlaying) events.forEach((name) => CoreEvents.trigger(name, data, siteId));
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
  ): Promise<boolean> {
    const scos = await AddonModScorm.getScos(id, { cmId, siteId });
    if (!scos.some((sco) => sco.id === scoId) || !(attempt > 0)) return false;
    const { lastAttempt } = await AddonModScorm.getAttemptCount(id, { cmId, siteId });
    return attempt <= lastAttempt.num + 1;
  }
}

export const AddonModScormPlayback = makeSingletonProxy(AddonModScormPlaybackProvider);
