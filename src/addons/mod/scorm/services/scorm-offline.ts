/*
 * Keeps attempts in three tables of the site's database: a row for the attempt, a row for each
 * value, and a row for each value noted as sent. createNewAttempt writes the first and hands the
 * starting values to saveTracks; later values come through saveTracks or saveTracksSync, and both
 * let treatTrack decide what is really stored. A sync reads the pending values, notes them as
 * sent, and marks a part as synced; deleteAttempt clears all three tables. Values and snapshots
 * are stored as JSON text and parsed again on reading.
 */
import { Injectable } from '@angular/core';
import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreUser } from '@/core/features/user/services/user';
import type { CoreUserProfile } from '@/core/features/user/types';
import { CoreSites } from '@/core/services/sites';
import { CoreSync } from '@/core/services/sync';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreTimeUtils } from '@/core/services/time-utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { ADDON_MOD_SCORM_COMPONENT } from '../constants';
import type {
  AddonModScormDataMap,
  AddonModScormDataValue,
  AddonModScormRecord,
  AddonModScormScoRecord,
  AddonModScormScoUserData,
  AddonModScormTrack,
  AddonModScormUserDataMap,
} from '../types';
import {
  ADDON_MOD_SCORM_ATTEMPTS_TABLE as ATTEMPTS,
  ADDON_MOD_SCORM_SENT_TABLE as SENT,
  ADDON_MOD_SCORM_TRACKS_TABLE as TRACKS,
  type AddonModScormAttemptRow,
  type AddonModScormOfflineAttempt,
  type AddonModScormOfflineTrack,
  type AddonModScormSentRow,
  type AddonModScormTrackRow,
} from './database';
import * as userData from './scorm-offline/user-data';

/**
 * These three elements are the ones treatTrack handles differently from the rest.
 */
const STATUS = 'cmi.core.lesson_status';
const SCORE = 'cmi.core.score.raw';
const START_TIME = 'x.start.time';

/** One attempt of one user in the tables. */
interface AttemptKey {
  /**
   * Lets a key be handed to the database as a set of column conditions.
   */
  [column: string]: number;
  scormid: number;
  userid: number;
  attempt: number;
}

/** Keeps attempts on the device until the site has them. */
@Injectable({ providedIn: 'root' })
export class AddonModScormOfflineProvider {
  /**
   * Plain functions from the user-data module, offered as members so that callers reach them
   * through the service.
   */
  readonly formatInteractions = userData.formatInteractions;
  readonly getLaunchUrlsFromScos = userData.getLaunchUrlsFromScos;
  readonly removeDefaultData = userData.removeDefaultData;
  readonly scormIsset = userData.scormIsset;

  private readonly logger = CoreLogger.getInstance('AddonModScormOfflineProvider');

  // Attempts.

  /** @param snapshot What the site has of the attempt. Absent for one that begins on the device. */
  async createNewAttempt(
    scorm: AddonModScormRecord,
    attempt: number,
    data: AddonModScormUserDataMap,
    snapshot?: AddonModScormUserDataMap,
    siteId?: string,
    userId?: number,
  ): Promise<void> {
    // saveTracks takes a second block on the same package, under its own name, while this one is
    // held.
    await CoreSync.whileBlocked(ADDON_MOD_SCORM_COMPONENT, scorm.id, 'createNewAttempt', siteId, async () => {
      const { db, key } = await this.find(scorm.id, attempt, siteId, userId);
      const now = CoreTimeUtils.timestamp();
      this.logger.debug(`Creating offline attempt ${attempt} of ${scorm.id}`);
      await db.insertRecord<AddonModScormAttemptRow>(ATTEMPTS, {
        ...key,
        courseid: scorm.course,
        timecreated: now,
        timemodified: now,
        snapshot: snapshot ? JSON.stringify(this.removeDefaultData(snapshot)) : null,
      });
      await Promise.all(
        Object.values(data).map(({ scoid, userdata }) => {
          // The default turns an undefined value into an empty string, which is stored as such;
          // without it, insertTrackToDB would write null.
          const tracks = Object.entries(userdata).map(([element, value = '']): AddonModScormTrack => ({
            element,
            value,
          }));
          // All the data go along because saveTracks picks the entry of the part from them, so a
          // value is judged against the other starting values of its own part.
          return this.saveTracks(scorm, scoid, attempt, tracks, data, siteId, userId);
        }),
      );
    });
  }

  /** Gives an attempt another number, under which everything will be sent. */
  async changeAttemptNumber(
    scormId: number,
    attempt: number,
    newAttempt: number,
    siteId?: string,
    userId?: number,
  ): Promise<void> {
    await CoreSync.whileBlocked(ADDON_MOD_SCORM_COMPONENT, scormId, 'changeAttemptNumber', siteId, async () => {
      const { db, key } = await this.find(scormId, attempt, siteId, userId);
      // Once the first update is done, the old key no longer finds the attempt's row. Changing 2
      // to 3, for example, leaves a row that only a key with 3 matches.
      const newKey = { ...key, attempt: newAttempt };
      this.logger.debug(`Changing offline attempt ${attempt} of ${scormId} to ${newAttempt}`);
      await db.updateRecords(ATTEMPTS, { attempt: newAttempt, timemodified: CoreTimeUtils.timestamp() }, key);
      try {
        // Values the site already got under the old number count as unsent again, since it has
        // none of them under the new one.
        await db.updateRecords(TRACKS, { attempt: newAttempt, synced: 0 }, key);
      } catch (error) {
        // Puts the old number back when the values could not follow, so the attempt and its values
        // don't end up under different numbers.
        await db.updateRecords(ATTEMPTS, { attempt }, newKey);
        throw error;
      }
    });
  }

  async deleteAttempt(scormId: number, attempt: number, siteId?: string, userId?: number): Promise<void> {
    const { db, key } = await this.find(scormId, attempt, siteId, userId);
    this.logger.debug(`Deleting offline attempt ${attempt} of ${scormId}`);
    // Rows of what was sent carry no user, so their condition has only the package and the
    // attempt.
    await Promise.all([
      db.deleteRecords(ATTEMPTS, key),
      db.deleteRecords(TRACKS, key),
      db.deleteRecords(SENT, { scormid: scormId, attempt }),
    ]);
  }

  /** Rejects when there is none. */
  async getAttempt(
    scormId: number,
    attempt: number,
    siteId?: string,
    userId?: number,
  ): Promise<AddonModScormOfflineAttempt> {
    const { db, key } = await this.find(scormId, attempt, siteId, userId);
    return parseAttempt(await db.getRecord<AddonModScormAttemptRow>(ATTEMPTS, key));
  }

  async getAttempts(scormId: number, siteId?: string, userId?: number): Promise<AddonModScormOfflineAttempt[]> {
    // The 0 merely fills the attempt in the key and is dropped here; find is used for the database
    // and the default user.
    const {
      db,
      key: { scormid, userid },
    } = await this.find(scormId, 0, siteId, userId);
    return (await db.getRecords<AddonModScormAttemptRow>(ATTEMPTS, { scormid, userid })).map(parseAttempt);
  }

  /** Those of all users and packages. */
  async getAllAttempts(siteId?: string): Promise<AddonModScormOfflineAttempt[]> {
    return (await (await CoreSites.getSiteDb(siteId)).getAllRecords<AddonModScormAttemptRow>(ATTEMPTS)).map(
      parseAttempt,
    );
  }

  async getAttemptCreationTime(
    scormId: number,
    attempt: number,
    siteId?: string,
    userId?: number,
  ): Promise<number | undefined> {
    // Any failure counts as having no such attempt, so callers get undefined and need not catch.
    return (await this.getAttempt(scormId, attempt, siteId, userId).catch(() => undefined))?.timecreated;
  }

  /** What the site had of the attempt when it went offline, or after only a part of it was sent. */
  async getAttemptSnapshot(
    scormId: number,
    attempt: number,
    siteId?: string,
    userId?: number,
  ): Promise<AddonModScormUserDataMap | undefined> {
    // A missing attempt and one that began on the device both give undefined: the first has no
    // row, the second has null as its snapshot.
    return (await this.getAttempt(scormId, attempt, siteId, userId).catch(() => undefined))?.snapshot ?? undefined;
  }

  async setAttemptSnapshot(
    scormId: number,
    attempt: number,
    data: AddonModScormUserDataMap,
    siteId?: string,
    userId?: number,
  ): Promise<void> {
    const { db, key } = await this.find(scormId, attempt, siteId, userId);
    this.logger.debug(`Setting the snapshot of attempt ${attempt} of ${scormId}`);
    // Defaults are removed just as in createNewAttempt, so a snapshot has the same form whichever
    // method stored it.
    const snapshot = JSON.stringify(this.removeDefaultData(data));
    await db.updateRecords(ATTEMPTS, { snapshot, timemodified: CoreTimeUtils.timestamp() }, key);
  }

  // Their values.

  async getScormStoredData(
    scormId: number,
    attempt: number,
    excludeSynced = false,
    excludeNotSynced = false,
    siteId?: string,
    userId?: number,
  ): Promise<AddonModScormOfflineTrack[]> {
    // A value is either synced or not, so excluding both leaves nothing. The condition below could
    // express only one of them.
    if (excludeSynced && excludeNotSynced) return [];
    const { db, key } = await this.find(scormId, attempt, siteId, userId);
    // Leaving out the synced ones asks for synced = 0, leaving out the others for synced = 1, and
    // with neither flag the column is not tested.
    const synced = excludeSynced ? { synced: 0 } : excludeNotSynced ? { synced: 1 } : {};
    return (await db.getRecords<AddonModScormTrackRow>(TRACKS, { ...key, ...synced })).map(parseTrack);
  }

  /** The data of an attempt as the site would tell them. */
  async getScormUserData(
    scormId: number,
    attempt: number,
    scos?: AddonModScormScoRecord[],
    siteId?: string,
    userId?: number,
  ): Promise<AddonModScormUserDataMap> {
    // Resolved first because getUserNames needs a definite id, while siteId may be absent.
    const site = await CoreSites.getSite(siteId);
    const {
      key: { userid },
    } = await this.find(scormId, attempt, siteId, userId);
    // Synced values are read too, as they still belong to the attempt. Passing the resolved user
    // on makes sure that the values and the names are of the same person.
    const [tracks, user] = await Promise.all([
      this.getScormStoredData(scormId, attempt, false, false, siteId, userid),
      getUserNames(userid, site.getId()),
    ]);
    return userData.buildUserData(tracks, user, scos);
  }

  /** Remembers what is being sent: if the site doesn't reply, it may have it all the same. */
  async noteSent(
    scormid: number,
    scoid: number,
    attempt: number,
    tracks: AddonModScormTrack[],
    siteId?: string,
  ): Promise<void> {
    // The value is kept as plain text here, not as JSON as in the table of tracks: completed is
    // stored without quotes. Whoever compares the two has to convert one of them.
    const rows = tracks.map(({ element, value }): AddonModScormSentRow => ({
      scormid,
      attempt,
      scoid,
      element,
      value: String(value),
    }));
    await (await CoreSites.getSiteDb(siteId)).insertRecords(SENT, rows);
  }

  async getSent(scormid: number, attempt: number, siteId?: string): Promise<AddonModScormSentRow[]> {
    return (await CoreSites.getSiteDb(siteId)).getRecords(SENT, { scormid, attempt });
  }

  /** The site has newer values of these elements. */
  async forgetSent(
    scormid: number,
    scoid: number,
    attempt: number,
    tracks: AddonModScormTrack[],
    siteId?: string,
  ): Promise<void> {
    const db = await CoreSites.getSiteDb(siteId);
    const { sql, params } = db.whereClauseList(
      'element',
      tracks.map(({ element }) => element),
    );
    const where = `scormid = ? AND attempt = ? AND scoid = ? AND ${sql}`;
    // The parameters must stand in the order of the placeholders: first the three fixed columns,
    // then the elements of the list.
    await db.deleteRecordsSelect(SENT, where, [scormid, attempt, scoid, ...params]);
  }

  async markAsSynced(scormId: number, attempt: number, scoId: number, siteId?: string, userId?: number): Promise<void> {
    const { db, key } = await this.find(scormId, attempt, siteId, userId);
    this.logger.debug(`Marking part ${scoId} of attempt ${attempt} of ${scormId} as synced`);
    // Marks whatever is still unsent in the part, not single values, so it belongs after
    // everything pending in that part has been sent.
    await db.updateRecords(TRACKS, { synced: 1 }, { ...key, scoid: scoId, synced: 0 });
  }

  /** @param data What the parts have, by which some values are stored differently. */
  async saveTracks(
    scorm: AddonModScormRecord,
    scoId: number,
    attempt: number,
    tracks: AddonModScormTrack[],
    data: AddonModScormUserDataMap,
    siteId?: string,
    userId?: number,
  ): Promise<void> {
    // The values are written side by side and judged against the data as passed in, so one value
    // of a batch does not influence how another is treated. A part that has no entry in the data
    // is treated as empty.
    await CoreSync.whileBlocked(ADDON_MOD_SCORM_COMPONENT, scorm.id, 'saveTracksOffline', siteId, () =>
      Promise.all(
        tracks.map(({ element, value }) =>
          this.insertTrack(scorm.id, scoId, attempt, element, value, scorm.forcecompleted, data[scoId], siteId, userId),
        ),
      ),
    );
  }

  /** As `saveTracks` in the current site, for scripts that can't wait. */
  saveTracksSync(
    scorm: AddonModScormRecord,
    scoId: number,
    attempt: number,
    tracks: AddonModScormTrack[],
    data: AddonModScormUserDataMap,
    userId?: number,
  ): boolean {
    // Maps over all tracks before looking at the results, so a false for one doesn't keep the
    // others from being stored.
    const results = tracks.map(({ element, value }) =>
      this.insertTrackSync(scorm.id, scoId, attempt, element, value, scorm.forcecompleted, data[scoId], userId),
    );
    // True means that the writes were started, not that they succeeded. An empty list gives true
    // as well.
    return results.every((isStored) => isStored);
  }

  async insertTrack(
    scormId: number,
    scoId: number,
    attempt: number,
    element: string,
    value?: AddonModScormDataValue,
    forceCompleted = false,
    scoData?: AddonModScormScoUserData,
    siteId?: string,
    userId?: number,
  ): Promise<void> {
    const {
      db,
      key: { userid },
    } = await this.find(scormId, attempt, siteId, userId);
    const insert = async (name: string, content?: AddonModScormDataValue): Promise<void> => {
      await this.insertTrackToDB(db, userid, scormId, scoId, attempt, name, content);
    };
    const { isKnown, stored, completesFirst } = treatTrack(element, value, forceCompleted, scoData?.userdata);
    // The status goes first, so a score is not stored next to an incomplete status that it should
    // have ended. With a forced completion, a stored status of incomplete and an incoming score of
    // 80, this writes completed and then 80.
    if (completesFirst) await insert(STATUS, 'completed');
    // Skips a start time the part already has. Nothing was written before in that case, as
    // completesFirst is true only for a score.
    if (isKnown) return;
    try {
      await insert(element, stored);
    } catch (error) {
      // Going back to incomplete restores the earlier status, because completesFirst requires that
      // the part had exactly that one.
      if (completesFirst) await insert(STATUS, 'incomplete');
      throw error;
    }
  }

  insertTrackSync(
    scormId: number,
    scoId: number,
    attempt: number,
    element: string,
    value?: AddonModScormDataValue,
    forceCompleted = false,
    scoData?: AddonModScormScoUserData,
    userId?: number,
  ): boolean {
    const site = CoreSites.getCurrentSite();
    // The only case that gives false: without a current site there is no database to write to.
    if (!site) return false;
    const insert = (name: string, content?: AddonModScormDataValue): void => {
      // The result is dropped on purpose; an error that comes later is logged by insertTrackToDB.
      // A user id of 0 falls back to the site's user.
      void this.insertTrackToDB(site.getDb(), userId || site.getUserId(), scormId, scoId, attempt, name, content, true);
    };
    const { isKnown, stored, completesFirst } = treatTrack(element, value, forceCompleted, scoData?.userdata);
    // Unlike in insertTrack, the status is not set back if the score fails, since that shows only
    // after this method has returned.
    if (completesFirst) insert(STATUS, 'completed');
    if (!isKnown) insert(element, stored);
    return true;
  }

  /** @param synchronous Whether not to wait for the database. */
  protected insertTrackToDB(
    db: SQLiteDB,
    userId: number,
    scormId: number,
    scoId: number,
    attempt: number,
    element: string,
    value?: AddonModScormDataValue,
    synchronous = false,
  ): Promise<boolean> | boolean {
    // JSON keeps types apart, so the number 5 and the text 5 are read back as what they were. A
    // new write is unsynced, even if an earlier value of the element was already sent.
    const inserting = db.insertRecord<AddonModScormTrackRow>(TRACKS, {
      userid: userId,
      scormid: scormId,
      scoid: scoId,
      attempt,
      element,
      value: value === undefined ? null : JSON.stringify(value),
      timemodified: CoreTimeUtils.timestamp(),
      synced: 0,
    });
    if (!synchronous) return inserting.then(() => true);
    // Nobody waits for this promise, so without the handler a failure would surface as an
    // unhandled rejection.
    inserting.catch((error: unknown) => this.logger.error('Error storing a track', error));
    return true;
  }

  /**
   * Turns optional arguments into a database and a complete key. Both come from one resolved site,
   * so the default user fits the database.
   */
  private async find(
    scormid: number,
    attempt: number,
    siteId?: string,
    userId?: number,
  ): Promise<{ db: SQLiteDB; key: AttemptKey }> {
    const site = await CoreSites.getSite(siteId);
    // An absent user or 0 stands for the user of the site.
    return { db: site.getDb(), key: { scormid, userid: userId || site.getUserId(), attempt } };
  }
}

export const AddonModScormOffline = makeSingletonProxy(AddonModScormOfflineProvider);

/**
 * What is to be done with a value, given what the part has: some packages count a part with a score as completed, and a
 * start stays.
 */
function treatTrack(
  element: string,
  value: AddonModScormDataValue | undefined,
  forceCompleted: boolean,
  data: AddonModScormDataMap = {},
) {
  // If the part has a score of 80 and a script then reports incomplete, completed is stored
  // instead. When the score comes second, completesFirst has the same effect. An empty score
  // doesn't complete a part, and without forceCompleted values are stored as they come.
  const isForced = forceCompleted && element === STATUS && value === 'incomplete' && !!data[SCORE];
  return {
    isKnown: element === START_TIME && !!data[START_TIME],
    stored: isForced ? 'completed' : value,
    completesFirst: forceCompleted && element === SCORE && value !== '' && data[STATUS] === 'incomplete',
  };
}

async function getUserNames(userId: number, siteId: string): Promise<userData.AddonModScormUserNames> {
  const site = await CoreSites.getSite(siteId);
  const info = site.getInfo();
  // The site's own user is answered from the site's info, without asking for a profile. If there
  // is no info yet, the profile is tried for this user too.
  if (userId === site.getUserId() && info) return info;
  const profile: (CoreUserProfile & { username?: string }) | undefined = await CoreUser.getProfile(
    userId,
    undefined,
    false,
    siteId,
  ).catch(() => undefined);
  // Empty names stand in when the profile can't be had, so reading an attempt doesn't fail because
  // of them.
  return { username: profile?.username ?? '', fullname: profile?.fullname ?? '' };
}

/**
 * A missing snapshot is parsed as the text null, so the field is null and not undefined;
 * getAttemptSnapshot relies on turning that into undefined.
 */
const parseAttempt = (row: AddonModScormAttemptRow): AddonModScormOfflineAttempt => ({
  ...row,
  snapshot: CoreTextUtils.parseJSON<AddonModScormUserDataMap | null>(row.snapshot || 'null', null),
});

/**
 * A column with null gives null, while a stored empty string consists of two quotes in JSON, is
 * therefore not taken for missing, and comes back as an empty string.
 */
const parseTrack = (row: AddonModScormTrackRow): AddonModScormOfflineTrack => ({
  ...row,
  value: CoreTextUtils.parseJSON<AddonModScormDataValue | null>(row.value || 'null', null),
});
