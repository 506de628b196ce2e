/*
 * Asks the site for packages, their items, tracks, attempt counts and access rights, and keeps the
 * stored answers in step. Requests go through `read`, which adds the settings they share, while
 * `KEYS` names the stored answers. Reading, invalidating and `rememberTracks` have to build a key
 * in the same way, or they miss each other's entries. Attempts on the device come from
 * `AddonModScormOffline`, and `getAttemptCount` merges them with those of the site.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate, invalidateStartingWith, updateStored } from '@/core/classes/site/invalidate';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_SCORM_COMPONENT as COMPONENT } from '../../constants';
import type {
  AddonModScormAccessInfo,
  AddonModScormAttemptCount,
  AddonModScormGetScormsByCoursesWSResponse,
  AddonModScormGetScormUserDataWSResponse,
  AddonModScormOrganization,
  AddonModScormReadOptions,
  AddonModScormRecord,
  AddonModScormScoRecord,
  AddonModScormTrack,
  AddonModScormUserDataMap,
  AddonModScormUserDataOptions,
} from '../../types';
import { AddonModScormOffline } from '../scorm-offline';
import { formatInteractions } from '../scorm-offline/user-data';

const ACCESS_FUNCTION = 'mod_scorm_get_scorm_access_information';
const ROOT = `${COMPONENT}:`;
/**
 * A key holds what tells one stored answer from another, so package 5 has "userdata:5:2" for
 * attempt 2 after the root. `allUserData` gives the beginning that the keys of its attempts share.
 */
const KEYS = {
  scorms: (courseId: number) => `${ROOT}scorm:${courseId}`,
  scos: (scormId: number) => `${ROOT}scos:${scormId}`,
  allUserData: (scormId: number) => `${ROOT}userdata:${scormId}`,
  userData: (scormId: number, attempt: number) => `${ROOT}userdata:${scormId}:${attempt}`,
  attemptCount: (scormId: number, userId: number) => `${ROOT}attemptcount:${scormId}:${userId}`,
  access: (scormId: number) => `${ROOT}accessInfo:${scormId}`,
};

interface ScormOptions extends AddonModScormReadOptions {
  /** Address of the activity on the site. */
  moduleUrl?: string;
}

interface CountOptions extends AddonModScormReadOptions {
  /**
   * Without it, or with 0, the count is that of the site's own user.
   */
  userId?: number;
  /** Whether attempts without a completed part don't count. */
  ignoreMissing?: boolean;
}

/** Reads packages and attempts from the site, from what is stored of its answers, or from the device. */
@Injectable({ providedIn: 'root' })
export class AddonModScormReads {
  /** @param field A field of the package's record. */
  async getScormByField(
    courseId: number,
    field: keyof AddonModScormRecord,
    value: unknown,
    options: ScormOptions = {},
  ): Promise<AddonModScormRecord> {
    // The answer covers the whole course, so it is stored under the course and `cmId` is taken out
    // of the options: it doesn't belong to a single module.
    const answer = await this.read<AddonModScormGetScormsByCoursesWSResponse>(
      'mod_scorm_get_scorms_by_courses',
      { courseids: [courseId] },
      { ...options, cmId: undefined },
      { cacheKey: KEYS.scorms(courseId), updateFrequency: CoreSiteUpdateFrequency.RARELY },
    );
    // Both sides are compared as texts, so an id of 12 is also found by "12".
    const found = answer.scorms.find((candidate) => String(candidate[field]) === String(value));
    if (!found) throw new CoreError(Translate.instant('core.course.modulenotfound'));

    // A shallow copy, so that the fields added below don't end up in the site's answer.
    const scorm = { ...found, moduleurl: options.moduleUrl };
    // A missing opening time is the sign that the site withholds the details. The reason is then
    // looked up among the warnings by the package's id.
    if (scorm.timeopen === undefined)
      scorm.warningMessage = answer.warnings?.find(({ itemid }) => itemid === scorm.id)?.message;
    // The setting arrives as a text beside the packages. "0" is a text with content, so it passes
    // the check and becomes the number 0; without the setting, the field stays unset.
    const standard = answer.options?.find(({ name }) => name === 'scormstandard')?.value;
    if (standard) scorm.scormStandard = Number(standard);
    return scorm;
  }

  /**
   * Takes the id of the course module, which differs from the package's own id that `getScormById`
   * and the other methods take.
   */
  getScorm(courseId: number, cmId: number, options?: ScormOptions): Promise<AddonModScormRecord> {
    return this.getScormByField(courseId, 'coursemodule', cmId, options);
  }

  getScormById(courseId: number, id: number, options?: ScormOptions): Promise<AddonModScormRecord> {
    return this.getScormByField(courseId, 'id', id, options);
  }

  /** The items of a package; with `organization`, only those that belong to it. */
  async getScos(scormId: number, options: AddonModScormUserDataOptions = {}): Promise<AddonModScormScoRecord[]> {
    // The request and the key know nothing of the organization, so one stored answer serves
    // whichever is asked for. The filter comes afterwards.
    const { scoes } = await this.read<{ scoes: AddonModScormScoRecord[] }>(
      'mod_scorm_get_scorm_scoes',
      { scormid: scormId },
      options,
      { cacheKey: KEYS.scos(scormId), updateFrequency: CoreSiteUpdateFrequency.SOMETIMES },
    );
    return options.organization ? scoes.filter(({ organization }) => organization === options.organization) : scoes;
  }

  /**
   * An organization is recognized by three things together: it belongs to no other, its parent is
   * "/", and it has no type.
   */
  async getOrganizations(scormId: number, options?: AddonModScormReadOptions): Promise<AddonModScormOrganization[]> {
    const scos = await this.getScos(scormId, options);
    return scos
      .filter(({ organization, parent, scormtype }) => !organization && parent === '/' && !scormtype)
      .map(({ identifier, title, sortorder }) => ({ identifier, title, sortorder }));
  }

  /**
   * `offline` decides where the attempt is read from. The online way takes neither `scos` nor
   * `organization` into account and returns what the site has for the attempt.
   */
  async getScormUserData(
    scormId: number,
    attempt: number,
    options: AddonModScormUserDataOptions = {},
  ): Promise<AddonModScormUserDataMap> {
    if (!options.offline) return this.getScormUserDataOnline(scormId, attempt, options);
    // Data on the device are put together with the package's items, so these are read first unless
    // the caller gives them. They are also written into the caller's options, where a further call
    // with the same object finds them. With an `organization`, they are only its items.
    options.scos ??= await this.getScos(scormId, options);
    return AddonModScormOffline.getScormUserData(scormId, attempt, options.scos, options.siteId);
  }

  async getScormUserDataOnline(
    scormId: number,
    attempt: number,
    options?: AddonModScormReadOptions,
  ): Promise<AddonModScormUserDataMap> {
    const { data } = await this.read<AddonModScormGetScormUserDataWSResponse>(
      'mod_scorm_get_scorm_user_data',
      { scormid: scormId, attempt },
      options,
      { cacheKey: KEYS.userData(scormId, attempt), membersExpected: { data: 'object' } },
    );
    // The list becomes an object by part id, and the element lists become objects by element. An
    // empty list gives an empty object.
    return Object.fromEntries(
      data.map(({ scoid, userdata, defaultdata }) => [
        scoid,
        { scoid, userdata: toMap(userdata), defaultdata: toMap(defaultdata) },
      ]),
    );
  }

  /**
   * Adds the results that the site has just got to its stored answer. If the connection is lost before the site can be
   * asked again, the attempt goes on from there.
   */
  async rememberTracks(
    scormId: number,
    scoId: number,
    attempt: number,
    tracks: AddonModScormTrack[],
    siteId?: string,
  ): Promise<void> {
    // The attempt count is stored by user, so the id has to be that of the site's own user, as in
    // `getAttemptCountOnline`.
    const userId = (await CoreSites.getSite(siteId)).getUserId();
    // The count only grows: with 3 stored, results for attempt 2 leave 3, and those for attempt 4
    // make it 4.
    const addAttempt = (answer: { attemptscount: number }): void => {
      answer.attemptscount = Math.max(answer.attemptscount, attempt);
    };
    const addTracks = ({ data }: AddonModScormGetScormUserDataWSResponse): void => {
      // A part that the stored answer doesn't contain is not added.
      const sco = data.find(({ scoid }) => scoid === scoId);
      if (!sco) return;
      // The new tracks are spread last, so they replace stored values of the same element and the
      // others remain.
      const values = formatInteractions({ ...toMap(sco.userdata), ...toMap(tracks) });
      // the site sends all values as texts
      sco.userdata = Object.entries(values).map(([element, value = '']) => ({ element, value: String(value) }));
      // Looks at the merged values, so an exit stored earlier counts even when the new tracks
      // don't mention it.
      const isSuspended = values['cmi.core.exit'] === 'suspend';
      // Built from the new tracks and the way of entry. Below, a default changes only if its
      // element is in here; `??` lets a value such as 0 through, and the rest keep what they had.
      const start = toMap([...tracks, { element: 'cmi.core.entry', value: isSuspended ? 'resume' : '' }]);
      // with these values, the part starts the next time
      for (const track of sco.defaultdata) track.value = String(start[track.element] ?? track.value);
    };
    await Promise.all([
      updateStored(KEYS.attemptCount(scormId, userId), addAttempt, siteId),
      updateStored(KEYS.userData(scormId, attempt), addTracks, siteId),
    ]);
  }

  /** What the user may do. Empty on sites that don't say. */
  async getAccessInformation(scormId: number, options?: AddonModScormReadOptions): Promise<AddonModScormAccessInfo> {
    // Asks the same site that `read` will use. Without the function there, no request is sent.
    if (!(await CoreSites.getSite(options?.siteId)).wsAvailable(ACCESS_FUNCTION)) return {};
    return this.read(ACCESS_FUNCTION, { scormid: scormId }, options, { cacheKey: KEYS.access(scormId) });
  }

  /** The attempts of a user, on the site and on the device. */
  async getAttemptCount(scormId: number, options: CountOptions = {}): Promise<AddonModScormAttemptCount> {
    // Neither source needs the other, so both are read at once. If one fails, the whole count
    // fails.
    const [count, stored] = await Promise.all([
      this.getAttemptCountOnline(scormId, options),
      AddonModScormOffline.getAttempts(scormId, options.siteId, options.userId),
    ]);
    // The site tells only how many attempts there are, and they are taken to be numbered from 1
    // without gaps. With 2 on the site and 2 and 3 on the device, `online` is 1 and 2, the total
    // is 3 because attempt 2 counts once, and the last one is 3, on the device.
    const online = Array.from({ length: count }, (_, index) => index + 1);
    const offline = stored.map(({ attempt }) => attempt);
    // The 0 keeps the result a number when the device has no attempts, as `Math.max` of nothing is
    // -Infinity. When both sides have the same last number, the one on the device is chosen.
    const last = Math.max(...offline, 0);
    return {
      online,
      offline,
      total: count + offline.filter((attempt) => !online.includes(attempt)).length,
      lastAttempt: offline.length && last >= count ? { num: last, offline: true } : { num: count, offline: false },
    };
  }

  async getAttemptCountOnline(scormId: number, options: CountOptions = {}): Promise<number> {
    const { ignoreMissing } = options;
    const userid = options.userId || (await CoreSites.getSite(options.siteId)).getUserId();
    // `ignoreMissing` is sent when it is false, too; only when it is undefined does the parameter
    // stay away.
    const { attemptscount } = await this.read<{ attemptscount: number }>(
      'mod_scorm_get_scorm_attempt_count',
      { scormid: scormId, userid, ...(ignoreMissing !== undefined && { ignoremissingcompletion: ignoreMissing }) },
      options,
      {
        cacheKey: KEYS.attemptCount(scormId, userid),
        updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
        membersExpected: { attemptscount: 'any' },
      },
    );
    return attemptscount;
  }

  // What is to be read from the site again.

  async invalidateScormData(courseId: number, siteId?: string): Promise<void> {
    await invalidate(KEYS.scorms(courseId), siteId);
  }

  async invalidateScos(scormId: number, siteId?: string): Promise<void> {
    await invalidate(KEYS.scos(scormId), siteId);
  }

  /**
   * Covers the attempts of the package by the beginning of their keys, so no attempt number is
   * needed.
   */
  async invalidateScormUserData(scormId: number, siteId?: string): Promise<void> {
    await invalidateStartingWith(KEYS.allUserData(scormId), siteId);
  }

  /**
   * Gets the site itself, because its user completes the key when no `userId` is given.
   */
  async invalidateAttemptCount(scormId: number, siteId?: string, userId?: number): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(KEYS.attemptCount(scormId, userId || site.getUserId()));
  }

  async invalidateAccessInformation(scormId: number, siteId?: string): Promise<void> {
    await invalidate(KEYS.access(scormId), siteId);
  }

  /** All but the record of the package itself. */
  async invalidateAllScormData(scormId: number, siteId?: string, userId?: number): Promise<void> {
    await Promise.all([
      this.invalidateAttemptCount(scormId, siteId, userId),
      this.invalidateScos(scormId, siteId),
      this.invalidateScormUserData(scormId, siteId),
      this.invalidateAccessInformation(scormId, siteId),
    ]);
  }

  /**
   * The package's own record isn't invalidated here; `invalidateScormData` does that for the
   * course.
   */
  async invalidateContent(
    cmId: number,
    courseId: number,
    siteId: string = CoreSites.getCurrentSiteId(),
    userId?: number,
  ): Promise<void> {
    // The keys need the package's id, while the caller has that of the module. If the package
    // can't be found, this throws and nothing is invalidated.
    const scorm = await this.getScorm(courseId, cmId, { siteId });
    await Promise.all([
      this.invalidateAllScormData(scorm.id, siteId, userId),
      CoreFilepool.invalidateFilesByComponent(siteId, COMPONENT, cmId, true),
    ]);
  }

  /**
   * `T` is a promise of the caller about the answer's shape. On equal names the later settings
   * win: those of the method over the shared ones, and those of the reading strategy over both.
   */
  private async read<T>(
    ws: string,
    params: object,
    options: AddonModScormReadOptions = {},
    preSets: CoreSiteWSPreSets,
  ): Promise<T> {
    const { siteId, cmId, readingStrategy } = options;
    return (await CoreSites.getSite(siteId)).read<T>(ws, params, {
      component: COMPONENT,
      componentId: cmId,
      typeExpected: 'record',
      ...preSets,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
    });
  }
}

/**
 * Turns a list such as element "cmi.core.exit" with value "suspend" into an object with the value
 * under its element. It may stand below the class, since it is called only when methods run, after
 * the module has loaded.
 */
const toMap = (list: AddonModScormTrack[]) => CoreUtils.objectToKeyValueMap<string | number>(list, 'element', 'value');
