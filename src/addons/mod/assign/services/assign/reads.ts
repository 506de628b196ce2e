/*
 * Asks the site for assignments, submissions, grades and participants, and takes out of each
 * answer what belongs to one assignment. The public methods go through the private `read`, which
 * joins the options of the caller with the cache settings of the method. The cache keys come from
 * functions that invalidation uses too, so a change of their parameters concerns both. Warnings in
 * an answer become an empty result or an error, depending on their code.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_ASSIGN_COMPONENT } from '../../constants';
import type {
  AddonModAssignAssign,
  AddonModAssignGrade,
  AddonModAssignParticipant,
  AddonModAssignReadOptions,
  AddonModAssignSubmission,
  AddonModAssignSubmissionStatus,
  AddonModAssignSubmissionStatusOptions,
} from '../../types';
import * as keys from './cache-keys';
import { getSubmissionObjectFromAttempt } from './states';

/** An answer with lists for several assignments, of which the app only asks for one. */
interface ListAnswer<Item> {
  assignments: Item[];
  warnings?: CoreWSExternalWarning[];
}

/**
 * The codes arrive as strings and are compared as such. Each is checked for one web service only.
 */
const NO_GRADES_WARNING = '3';
const NO_PERMISSION_WARNING = '1';

/** Reads assignments and submissions from the site, or from what is stored of its answers. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignReads {
  getAssignment(courseId: number, cmId: number, options?: AddonModAssignReadOptions): Promise<AddonModAssignAssign> {
    return this.getAssignmentByField(courseId, 'cmid', cmId, options);
  }

  getAssignmentById(
    courseId: number,
    assignId: number,
    options?: AddonModAssignReadOptions,
  ): Promise<AddonModAssignAssign> {
    return this.getAssignmentByField(courseId, 'id', assignId, options);
  }

  /**
   * The site is asked for the whole course and the assignment is searched in the answer, so
   * different assignments of a course share one stored answer.
   */
  async getAssignmentByField(
    courseId: number,
    field: keyof AddonModAssignAssign,
    value: unknown,
    options: AddonModAssignReadOptions = {},
  ): Promise<AddonModAssignAssign> {
    // Runs a second time without the additional parameter if the first request fails for whatever
    // reason; an error of the second one reaches the caller. `cmId` is removed because the answer
    // belongs to a course and not to one module.
    const read = (more: object): Promise<{ courses: { assignments: AddonModAssignAssign[] }[] }> =>
      this.read(
        'mod_assign_get_assignments',
        { courseids: [courseId], ...more },
        { ...options, cmId: undefined },
        { cacheKey: keys.getAssignmentDataCacheKey(courseId), updateFrequency: CoreSiteUpdateFrequency.RARELY },
      );
    // older sites don't know this parameter
    const { courses } = await read({ includenotenrolledcourses: true }).catch(() => read({}));
    // Compared as strings, so that 12 also finds '12'. A course that is missing from the answer
    // leads to the same error as a missing assignment.
    const assign = courses[0]?.assignments.find((candidate) => String(candidate[field]) === String(value));
    if (!assign) throw new CoreError(Translate.instant('core.course.modulenotfound'));
    return assign;
  }

  /** The number that stands for a user whose name is hidden. -1 if no user is given. */
  async getAssignmentUserMappings(
    assignId: number,
    userId: number | undefined,
    options?: AddonModAssignReadOptions,
  ): Promise<number> {
    // Without a real user there is nothing to ask the site.
    if (!userId || userId < 0) return -1;

    const answer = await this.read<ListAnswer<{ assignmentid: number; mappings: { id: number; userid: number }[] }>>(
      'mod_assign_get_user_mappings',
      { assignmentids: [assignId] },
      options,
      { cacheKey: keys.getUserMappingsCacheKey(assignId), updateFrequency: CoreSiteUpdateFrequency.OFTEN },
    );
    const [found] = answer.assignments;
    // The first entry counts only if it is about the assignment that was asked for.
    const isFound = found?.assignmentid === assignId;
    const mapping = isFound ? found.mappings.find(({ userid }) => userid === userId) : undefined;
    if (mapping) return mapping.id;
    // A warning explains why the assignment is missing, so it is used only then. If the assignment
    // is there but the user isn't, the general error is thrown.
    throw !isFound && answer.warnings?.length
      ? new CoreWSError(answer.warnings[0])
      : new CoreError('Assignment user mappings not found');
  }

  async getAssignmentGrades(assignId: number, options?: AddonModAssignReadOptions): Promise<AddonModAssignGrade[]> {
    // `found` is undefined when the list is empty, and `warning` when there are none, so both are
    // checked before use.
    const {
      assignments: [found],
      warnings: [warning] = [],
    } = await this.read<ListAnswer<{ assignmentid: number; grades: AddonModAssignGrade[] }>>(
      'mod_assign_get_grades',
      { assignmentids: [assignId] },
      options,
      { cacheKey: keys.getGradesCacheKey(assignId) },
    );
    // Grades in the answer come first, whatever warnings there are. Without them, the code for no
    // grades gives an empty list, and any other warning becomes an error.
    if (found?.assignmentid === assignId) return found.grades;
    if (warning?.warningcode === NO_GRADES_WARNING) return [];
    throw warning ? new CoreWSError(warning) : new CoreError('Assignment grades not found.');
  }

  async getSubmissions(
    assignId: number,
    options?: AddonModAssignReadOptions,
  ): Promise<{ canviewsubmissions: boolean; submissions?: AddonModAssignSubmission[] }> {
    const {
      assignments: [found],
      warnings: [warning] = [],
    } = await this.read<ListAnswer<{ submissions: AddonModAssignSubmission[] }>>(
      'mod_assign_get_submissions',
      { assignmentids: [assignId] },
      options,
      { cacheKey: keys.getSubmissionsCacheKey(assignId), updateFrequency: CoreSiteUpdateFrequency.OFTEN },
    );
    // A missing permission is a result here and not an error. `submissions` is then absent, which
    // callers can tell from an empty list of somebody who may look.
    if (warning?.warningcode === NO_PERMISSION_WARNING) return { canviewsubmissions: false };
    if (!found) throw new CoreError('Assignment submissions not found');
    return { canviewsubmissions: true, submissions: found.submissions };
  }

  async getSubmissionStatus(
    assignId: number,
    options: AddonModAssignSubmissionStatusOptions = {},
  ): Promise<AddonModAssignSubmissionStatus> {
    // Texts are filtered by default, except when they are wanted as written. An explicit `filter`
    // goes before both.
    const { filter = options.readingStrategy !== CoreSitesReadingStrategy.AS_WRITTEN } = options;
    // The request and the cache key must use the same completed values, or an answer would be
    // stored under a key that stands for another user or group.
    const { userId, groupId, isBlind } = await fixStatusParams(options);
    // The group is sent only if there is one. An unfiltered answer has the same cache key as a
    // filtered one, so it isn't stored: it would replace the text that is shown to users.
    return this.read(
      'mod_assign_get_submission_status',
      { assignid: assignId, userid: userId, ...(groupId && { groupid: groupId }) },
      options,
      {
        cacheKey: keys.getSubmissionStatusCacheKey(assignId, userId, groupId, isBlind),
        getCacheUsingCacheKey: true,
        ...(!filter && { filter: false, rewriteurls: false, saveToCache: false }),
      },
    );
  }

  /** As `getSubmissionStatus`, but asks the site when the stored answer has no submission yet. */
  async getSubmissionStatusWithRetry(
    assign: AddonModAssignAssign,
    options: AddonModAssignSubmissionStatusOptions = {},
  ): Promise<AddonModAssignSubmissionStatus> {
    const fixed = { ...options, cmId: options.cmId ?? assign.cmid };
    const status = await this.getSubmissionStatus(assign.id, fixed);
    // This covers the common case, in which the first answer has a submission and no second
    // request is needed.
    if (getSubmissionObjectFromAttempt(assign, status.lastattempt)) return status;
    // The stored answer may be older than the submission, so only the network will do here. If
    // that fails, for example without a connection, the first status is still better than an
    // error.
    return this.getSubmissionStatus(assign.id, {
      ...fixed,
      readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK,
    }).catch(() => status);
  }

  listParticipants(
    assignId: number,
    groupId = 0,
    options?: AddonModAssignReadOptions,
  ): Promise<AddonModAssignParticipant[]> {
    // This answer is a list, so the type that `read` sets by default has to be overwritten, which
    // the explicit undefined does.
    return this.read('mod_assign_list_participants', { assignid: assignId, groupid: groupId, filter: '' }, options, {
      typeExpected: undefined,
      cacheKey: keys.getParticipantsCacheKey(assignId, groupId),
      updateFrequency: CoreSiteUpdateFrequency.OFTEN,
    });
  }

  private async read<T>(
    ws: string,
    params: object,
    options: AddonModAssignReadOptions = {},
    preSets: CoreSiteWSPreSets,
  ): Promise<T> {
    const { cmId, readingStrategy, siteId } = options;
    const site = await CoreSites.getSite(siteId);
    // Later entries win: the settings of the method come last and overrule both the reading
    // strategy and the defaults. `saveToCache: false` of an unfiltered status therefore holds with
    // every strategy.
    return site.read<T>(ws, params, {
      component: ADDON_MOD_ASSIGN_COMPONENT,
      componentId: cmId,
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      typeExpected: 'record',
      ...preSets,
    });
  }
}

/**
 * Fills in the parameters of a status, which are also part of its cache key. Only other people's names can be hidden,
 * never the user's own.
 */
export async function fixStatusParams({
  userId,
  groupId,
  isBlind,
  siteId,
}: AddonModAssignSubmissionStatusOptions): Promise<{ userId: number; groupId: number; isBlind: boolean }> {
  // A user id of 0 counts as missing too. `{ isBlind: true }` alone becomes the current user,
  // group 0 and false, the same as if his id had been given without hidden names.
  return {
    userId: userId || (await CoreSites.getSite(siteId)).getUserId(),
    groupId: groupId || 0,
    isBlind: !!userId && !!isBlind,
  };
}
