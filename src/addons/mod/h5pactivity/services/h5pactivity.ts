/*
 * Reads H5P activities, attempts and results from the site, keeps the answers under keys that are
 * built here, and marks them as to be read again. Public methods put together parameters and key
 * and pass them to one private reader, except for the activities of a course, which are read
 * directly. Attempts and results are brought into shape by the imported formatters before they are
 * returned. If a request for one user or one attempt fails without an answer of the site, the
 * stored answers about many are searched instead. Reading and invalidating have to use the same
 * key functions, or outdated answers would stay.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { moduleNotFound } from '@/core/features/course/classes/module-not-found';
import type { CoreCourseReadOptions } from '@/core/features/course/services/course';
import { CoreCourseLogHelper } from '@/core/features/course/services/course-log-helper';
import { CoreH5P } from '@/core/features/h5p/services/h5p';
import type { CoreH5PDisplayOptions } from '@/core/features/h5p/types';
import type { CoreWSFile } from '@/core/services/file-helper';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { makeSingletonProxy } from '@/core/singletons';
import { formatAttempt, formatAttemptResults, formatResult, formatUserAttempts } from '../classes/format';
import {
  ADDON_MOD_H5PACTIVITY_COMPONENT as COMPONENT,
  ADDON_MOD_H5PACTIVITY_TRACK_COMPONENT,
  AddonModH5PActivityGradeMethod,
} from '../constants';
import type {
  AddonModH5PActivityAccessInfo,
  AddonModH5PActivityAttemptResults,
  AddonModH5PActivityData,
  AddonModH5PActivityResultsAnswer,
  AddonModH5PActivityUserAttempts,
  AddonModH5PActivityUsersPage,
} from '../types';

/**
 * Begins every key of this service, which keeps its answers apart from those of others.
 */
const ROOT_KEY = `${COMPONENT}:`;

/**
 * `cmId` only goes with the stored answer; it is not among the parameters that are sent to the
 * site.
 */
export interface AddonModH5PActivityReadOptions extends CoreCourseReadOptions {
  /** Id of the course module, to which the stored answer belongs. */
  cmId?: number;
}

export interface AddonModH5PActivityUserOptions extends AddonModH5PActivityReadOptions {
  /** Default: the user of the site. */
  userId?: number;
}

/**
 * Everything that selects or orders users is part of the key, so each combination is stored by
 * itself.
 */
export interface AddonModH5PActivityUsersOptions extends AddonModH5PActivityReadOptions {
  page?: number;
  /** 0 for all at once. */
  perPage?: number;
  sortOrder?: string;
  firstInitial?: string;
  lastInitial?: string;
  /** Whether those that were read before a failure will do. */
  dontFailOnError?: boolean;
}

/** What the site knows of H5P activities, and of what people have done in them. */
@Injectable({ providedIn: 'root' })
export class AddonModH5PActivityProvider {
  static readonly COMPONENT = COMPONENT;
  static readonly TRACK_COMPONENT = ADDON_MOD_H5PACTIVITY_TRACK_COMPONENT;
  static readonly USERS_PER_PAGE = 20;
  static readonly GRADEMANUAL = AddonModH5PActivityGradeMethod.MANUAL;
  static readonly GRADEHIGHESTATTEMPT = AddonModH5PActivityGradeMethod.HIGHEST_ATTEMPT;
  static readonly GRADEAVERAGEATTEMPT = AddonModH5PActivityGradeMethod.AVERAGE_ATTEMPT;
  static readonly GRADELASTATTEMPT = AddonModH5PActivityGradeMethod.LAST_ATTEMPT;
  static readonly GRADEFIRSTATTEMPT = AddonModH5PActivityGradeMethod.FIRST_ATTEMPT;

  readonly formatAttempt = formatAttempt;
  readonly formatResult = formatResult;
  readonly formatAttemptResults = formatAttemptResults;
  readonly formatUserAttempts = formatUserAttempts;

  // Keys of stored answers.

  readonly getH5PActivityDataCacheKey = (courseId: number): string => `${ROOT_KEY}h5pactivity:${courseId}`;
  readonly getAccessInformationCacheKey = (id: number): string => `${ROOT_KEY}accessInfo:${id}`;
  /**
   * Answers about many users are stored under `userAttempts`, those about a single user under
   * `attempts`. The two must stay different, as they are invalidated separately.
   */
  readonly getUsersAttemptsCommonCacheKey = (id: number): string => `${ROOT_KEY}userAttempts:${id}`;
  readonly getUserAttemptsCommonCacheKey = (id: number): string => `${ROOT_KEY}attempts:${id}`;
  /**
   * For activity 7 and user 3, the key ends in `attempts:7:[3]`.
   */
  readonly getUserAttemptsCacheKey = (id: number, userIds: number[]): string =>
    `${this.getUserAttemptsCommonCacheKey(id)}:${JSON.stringify(userIds)}`;
  /**
   * Not only the beginning of the keys for single attempts: getAttemptsResults stores its answer
   * under exactly this key.
   */
  readonly getAttemptResultsCommonCacheKey = (id: number): string => `${ROOT_KEY}results:${id}`;
  readonly getAttemptResultsCacheKey = (id: number, attemptIds: number[]): string =>
    `${this.getAttemptResultsCommonCacheKey(id)}:${JSON.stringify(attemptIds)}`;

  /**
   * Missing parts stay as empty places, so that the position tells what a value means: a first
   * initial A ends in `::A:`, a last initial A in `:::A`. Page 0 is kept as 0, as only null and
   * undefined become empty.
   */
  getUsersAttemptsCacheKey(
    id: number,
    { page, perPage, sortOrder, firstInitial, lastInitial }: AddonModH5PActivityUsersOptions,
  ): string {
    return [this.getUsersAttemptsCommonCacheKey(id), page, perPage, sortOrder, firstInitial, lastInitial]
      .map((part) => part ?? '')
      .join(':');
  }

  // Activities.

  getH5PActivity(courseId: number, cmId: number, options?: CoreCourseReadOptions): Promise<AddonModH5PActivityData> {
    return this.getH5PActivityByField(courseId, 'coursemodule', cmId, options);
  }

  getH5PActivityByContextId(
    courseId: number,
    contextId: number,
    options?: CoreCourseReadOptions,
  ): Promise<AddonModH5PActivityData> {
    return this.getH5PActivityByField(courseId, 'context', contextId, options);
  }

  getH5PActivityById(courseId: number, id: number, options?: CoreCourseReadOptions): Promise<AddonModH5PActivityData> {
    return this.getH5PActivityByField(courseId, 'id', id, options);
  }

  /**
   * Reads all activities of the course and picks one. The lookups by module, context and id
   * therefore share one stored answer, and invalidateActivityData concerns all three.
   */
  async getH5PActivityByField(
    courseId: number,
    field: keyof AddonModH5PActivityData,
    value: unknown,
    { siteId, readingStrategy }: CoreCourseReadOptions = {},
  ): Promise<AddonModH5PActivityData> {
    const site = await CoreSites.getSite(siteId);
    const { h5pactivities, h5pglobalsettings } = await site.read<{
      h5pactivities: AddonModH5PActivityData[];
      h5pglobalsettings?: Partial<AddonModH5PActivityData>;
    }>(
      'mod_h5pactivity_get_h5pactivities_by_courses',
      { courseids: [courseId] },
      {
        cacheKey: this.getH5PActivityDataCacheKey(courseId),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
        component: COMPONENT,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );
    // sites send some numbers as texts
    const activity = h5pactivities.find((candidate) => String(candidate[field]) === String(value));
    // The error is recognisable by isModuleNotFound, which the sync uses to tell a missing
    // activity from a failed request.
    if (!activity) throw await moduleNotFound(this.getH5PActivityDataCacheKey(courseId), siteId);
    // The global settings come last and win over fields of the same name in the activity. If the
    // site sends none, nothing is added.
    return { ...activity, ...h5pglobalsettings };
  }

  async getAccessInformation(
    id: number,
    options: AddonModH5PActivityReadOptions = {},
  ): Promise<AddonModH5PActivityAccessInfo> {
    return this.read(
      'mod_h5pactivity_get_h5pactivity_access_information',
      { h5pactivityid: id },
      this.getAccessInformationCacheKey(id),
      options,
      // without this, nothing would be kept of what somebody does in the content
      { updateFrequency: CoreSiteUpdateFrequency.OFTEN, membersExpected: { cansubmit: 'any' } },
    );
  }

  /** The package to play. */
  async getDeployedFile(
    activity: AddonModH5PActivityData,
    options: { displayOptions?: CoreH5PDisplayOptions; ignoreCache?: boolean; siteId?: string } = {},
  ): Promise<CoreWSFile> {
    // A file that the site has already deployed is taken as it is, and the other options then have
    // no effect. Otherwise the first file of the package is used, and an empty list ends in the
    // error below.
    if (activity.deployedfile) return activity.deployedfile;
    const url = activity.package[0]?.fileurl;
    if (!url) throw new CoreError('No H5P package found.');
    return CoreH5P.getTrustedH5PFile(url, options.displayOptions, options.ignoreCache, options.siteId);
  }

  /**
   * Without access information, the settings of the activity decide alone. With it, the user must
   * be allowed to submit, too: tracking 1 and saving 1 give true, but false once `cansubmit` is
   * false.
   */
  isSaveStateEnabled(
    { enabletracking, enablesavestate }: AddonModH5PActivityData,
    accessInfo?: AddonModH5PActivityAccessInfo,
  ): boolean {
    return !!enabletracking && !!enablesavestate && (!accessInfo || !!accessInfo.cansubmit);
  }

  async isPluginEnabled(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).wsAvailable('mod_h5pactivity_get_h5pactivities_by_courses');
  }

  // Attempts.

  async canGetUsersAttempts(siteId?: string): Promise<boolean> {
    return this.canGetUsersAttemptsInSite(await CoreSites.getSite(siteId));
  }

  /**
   * Answers false if there is no current site, instead of failing.
   */
  canGetUsersAttemptsInSite(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
    return !!site?.wsAvailable('mod_h5pactivity_get_user_attempts');
  }

  /** Some users with their attempts. */
  async getUsersAttempts(
    id: number,
    options: AddonModH5PActivityUsersOptions = {},
  ): Promise<AddonModH5PActivityUsersPage> {
    // The defaults are filled in before the key is built, so leaving out the page and asking for
    // page 0 lead to the same stored answer.
    const {
      page = 0,
      perPage = AddonModH5PActivityProvider.USERS_PER_PAGE,
      sortOrder,
      firstInitial,
      lastInitial,
    } = options;
    // A page size of 20 asks for 21 users, while 0 stays 0 and doesn't become 1, as that would ask
    // for a single user. The key contains the 20, not the 21.
    const { usersattempts, warnings } = await this.read<{
      usersattempts: AddonModH5PActivityUserAttempts[];
      warnings?: CoreWSExternalWarning[];
    }>(
      'mod_h5pactivity_get_user_attempts',
      // asks for one user more than a page has, which tells whether there is another page
      {
        h5pactivityid: id,
        page,
        perpage: perPage && perPage + 1,
        sortorder: sortOrder,
        firstinitial: firstInitial,
        lastinitial: lastInitial,
      },
      this.getUsersAttemptsCacheKey(id, { page, perPage, sortOrder, firstInitial, lastInitial }),
      options,
    );
    // A warning counts as a failure here, and the first one becomes the error.
    if (warnings?.[0]) throw new CoreWSError(warnings[0]);
    // The additional user is shown, too. The site's next page begins after the number of users that was asked for, so
    // he is not on it.
    return { canLoadMore: perPage > 0 && usersattempts.length > perPage, users: usersattempts.map(formatUserAttempts) };
  }

  /**
   * Reads page after page until one says that it is the last. A `page` in the options has no
   * effect, as the counter replaces it.
   */
  async getAllUsersAttempts(
    id: number,
    options: AddonModH5PActivityUsersOptions = {},
  ): Promise<AddonModH5PActivityUserAttempts[]> {
    const all: AddonModH5PActivityUserAttempts[] = [];
    try {
      for (let page = 0; ; page++) {
        const { canLoadMore, users } = await this.getUsersAttempts(id, { ...options, page });
        all.push(...users);
        if (!canLoadMore) return all;
      }
    } catch (error) {
      // What has been read so far can be an empty list, if the first page failed already.
      if (!options.dontFailOnError) throw error;
      return all;
    }
  }

  /**
   * Asks for a single user first. If that fails without an answer of the site, the user is looked
   * for in the stored pages of all users.
   */
  async getUserAttempts(
    id: number,
    options: AddonModH5PActivityUserOptions = {},
  ): Promise<AddonModH5PActivityUserAttempts> {
    // An id of 0 counts as missing, too, and means the user of the site.
    const userId = options.userId || (await CoreSites.getSite(options.siteId)).getUserId();
    try {
      const { usersattempts, warnings } = await this.read<{
        usersattempts: AddonModH5PActivityUserAttempts[];
        warnings?: CoreWSExternalWarning[];
      }>(
        'mod_h5pactivity_get_attempts',
        { h5pactivityid: id, userids: [userId] },
        this.getUserAttemptsCacheKey(id, [userId]),
        options,
      );
      if (warnings?.[0]) throw new CoreWSError(warnings[0]);
      return formatUserAttempts(usersattempts[0]);
    } catch (error) {
      // An error that the site itself has answered is final: stored attempts must not hide, for
      // example, that access was refused.
      if (CoreUtils.isWebServiceError(error)) throw error;
      // whoever may see the attempts of everybody has downloaded them page by page
      const stored = { ...options, readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE, dontFailOnError: true };
      // The key contains page size, order and initials, so only pages stored with the same values
      // are found. Reading ends at the first page that isn't stored, and the user is searched in
      // those before it.
      const users = await this.getAllUsersAttempts(id, stored).catch(() => []);
      // Compared as numbers, since an id may come as text: '3' and 3 are the same user.
      const user = users.find(({ userid }) => Number(userid) === Number(userId));
      // The caller gets the failure of the request, not that of the search in stored pages.
      if (!user) throw error;
      return user;
    }
  }

  /**
   * Works like getUserAttempts: the request for one attempt comes first, then the stored results
   * of all attempts of the user.
   */
  async getAttemptResults(
    id: number,
    attemptId: number,
    options: AddonModH5PActivityUserOptions = {},
  ): Promise<AddonModH5PActivityAttemptResults> {
    try {
      const { attempts, warnings } = await this.read<AddonModH5PActivityResultsAnswer>(
        'mod_h5pactivity_get_results',
        { h5pactivityid: id, attemptids: [attemptId] },
        this.getAttemptResultsCacheKey(id, [attemptId]),
        options,
      );
      if (warnings?.[0]) throw new CoreWSError(warnings[0]);
      return formatAttemptResults(attempts[0]);
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) throw error;
      // a download brings the results of all attempts at once
      const { attempts } = await this.getAllAttemptsResults(id, {
        ...options,
        readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE,
      });
      const attempt = attempts.find((candidate) => Number(candidate.id) === Number(attemptId));
      // The stored results were read but lack this attempt, so the failed request is what the
      // caller learns of.
      if (!attempt) throw error;
      return attempt;
    }
  }

  /**
   * The key doesn't contain the attempt ids, so an activity has one such answer, and a later call
   * replaces it or finds it again. Warnings are not thrown here but returned with the answer.
   */
  async getAttemptsResults(
    id: number,
    attemptIds: number[],
    options: AddonModH5PActivityReadOptions = {},
  ): Promise<AddonModH5PActivityResultsAnswer> {
    const answer = await this.read<AddonModH5PActivityResultsAnswer>(
      'mod_h5pactivity_get_results',
      { h5pactivityid: id, attemptids: attemptIds },
      this.getAttemptResultsCommonCacheKey(id),
      options,
    );
    return { ...answer, attempts: answer.attempts.map(formatAttemptResults) };
  }

  /**
   * Needs two steps, as the results are asked for by attempt id. The same options go to both, so
   * reading from the cache only works if both answers are stored.
   */
  async getAllAttemptsResults(
    id: number,
    options: AddonModH5PActivityUserOptions = {},
  ): Promise<AddonModH5PActivityResultsAnswer> {
    const { attempts } = await this.getUserAttempts(id, options);
    // Without attempts there is nothing to ask for, and an empty answer of the same shape is
    // returned.
    if (!attempts.length) return { activityid: id, attempts: [], warnings: [] };
    return this.getAttemptsResults(
      id,
      attempts.map((attempt) => attempt.id),
      options,
    );
  }

  // Views.

  async logView(id: number, siteId?: string): Promise<void> {
    // Component and activity id are the pair with which the sync later has the waiting views of
    // this activity sent.
    await CoreCourseLogHelper.log('mod_h5pactivity_view_h5pactivity', { h5pactivityid: id }, COMPONENT, id, siteId);
  }

  async logViewReport(
    id: number,
    { userId, attemptId, siteId }: { userId?: number; attemptId?: number; siteId?: string } = {},
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const ws = 'mod_h5pactivity_log_report_viewed';
    // A site without this function simply gets no log entry, and the caller isn't told.
    if (!site.wsAvailable(ws)) return;
    // Spreading `false` adds no field, so ids that weren't given are left out altogether. An id of
    // 0 is given and is sent.
    const params = {
      h5pactivityid: id,
      ...(userId !== undefined && { userid: userId }),
      ...(attemptId !== undefined && { attemptid: attemptId }),
    };
    await CoreCourseLogHelper.log(ws, params, COMPONENT, id, site.getId());
  }

  // What is to be read from the site again.

  invalidateActivityData(courseId: number, siteId?: string): Promise<void> {
    return this.invalidate(this.getH5PActivityDataCacheKey(courseId), siteId);
  }

  invalidateAccessInformation(id: number, siteId?: string): Promise<void> {
    return this.invalidate(this.getAccessInformationCacheKey(id), siteId);
  }

  /**
   * Concerns the answer about this one user; the pages with many users are left to
   * invalidateAllUsersAttempts. The sync calls this after sending, so that new attempts show up.
   */
  async invalidateUserAttempts(id: number, userId?: number, siteId?: string): Promise<void> {
    const user = userId || (await CoreSites.getSite(siteId)).getUserId();
    await this.invalidate(this.getUserAttemptsCacheKey(id, [user]), siteId);
  }

  async invalidateAllUsersAttempts(id: number, siteId?: string): Promise<void> {
    // Pages, sizes, orders and initials each have their own key, so they are found by the
    // beginning that they share.
    await invalidateStartingWith(this.getUsersAttemptsCommonCacheKey(id), siteId);
  }

  invalidateAttemptResults(id: number, attemptId: number, siteId?: string): Promise<void> {
    return this.invalidate(this.getAttemptResultsCacheKey(id, [attemptId]), siteId);
  }

  /**
   * Concerns the common answer of getAttemptsResults. Answers about single attempts have their own
   * keys, see invalidateAttemptResults.
   */
  invalidateAllResults(id: number, siteId?: string): Promise<void> {
    return this.invalidate(this.getAttemptResultsCommonCacheKey(id), siteId);
  }

  private async invalidate(key: string, siteId?: string): Promise<void> {
    await invalidate(key, siteId);
  }

  /**
   * The way to the site for everything but the list of activities. Expects a record as the answer.
   */
  private async read<T>(
    ws: string,
    params: object,
    cacheKey: string,
    { siteId, cmId, readingStrategy }: AddonModH5PActivityReadOptions,
    preSets?: CoreSiteWSPreSets,
  ): Promise<T> {
    // The order of the spreads decides: `preSets` replaces the defaults, as when the access
    // information asks for OFTEN instead of SOMETIMES, and the reading strategy comes last, so
    // that nothing before it can override what the caller chose.
    return (await CoreSites.getSite(siteId)).read<T>(ws, params, {
      cacheKey,
      updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
      component: COMPONENT,
      componentId: cmId,
      typeExpected: 'record',
      ...preSets,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
    });
  }
}

export const AddonModH5PActivity = makeSingletonProxy(AddonModH5PActivityProvider);
