/*
 * Sends the manual completion changes stored on the device to their sites, course by course, and
 * reports what became of them. A background run goes from syncAllCourses through syncCompletions,
 * which groups the stored changes by course; a page can start a single course with syncCourse.
 * Both end in syncCourseCompletion, which compares the stored changes with fresh statuses from the
 * site and gives each change to syncChange. The changes of a course share one result object, which
 * syncChange fills while they are handled side by side. A change leaves the device only once the
 * site has taken it, refused it or turned out to have a later one.
 */
import { Injectable } from '@angular/core';
import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreSyncBaseProvider, isGone } from '@/core/classes/sync-base';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreEvents, type CoreEventSiteData } from '@/core/singletons/events';
import type { CoreCourseActivityCompletionStatus } from '../types';
import { CoreCourse } from './course';
import { CoreCourseLogHelper } from './course-log-helper';
import { CoreCourseOffline } from './course-offline';
import type { CoreCourseManualCompletionRecord } from './database';

export interface CoreCourseSyncResult {
  /**
   * One entry for each change that the site refused, or that gave way to a later one with a
   * different state.
   */
  warnings: CoreWSExternalWarning[];
  /** Whether a change was sent, or the site has refused one. */
  updated: boolean;
}

/** Data of a course were sent in the background. */
export interface CoreCourseAutoSyncData extends CoreEventSiteData {
  courseId: number;
  warnings: CoreWSExternalWarning[];
}

/**
 * Adds the event to the map of known events, which ties its name to its data type. The key must
 * stay the same string as AUTO_SYNCED.
 */
declare module '@/core/singletons/events' {
  interface CoreEventsData {
    core_course_autom_synced: CoreCourseAutoSyncData;
  }
}

/** Sends which activities were marked as done offline, and which views were logged. */
@Injectable({ providedIn: 'root' })
export class CoreCourseSyncProvider extends CoreSyncBaseProvider<CoreCourseSyncResult> {
  static readonly AUTO_SYNCED = 'core_course_autom_synced';

  constructor() {
    super('CoreCourseSyncProvider');
  }

  /** @param siteId All accounts that are logged in by default. */
  async syncAllCourses(siteId?: string, force?: boolean): Promise<void> {
    await this.syncOnSites(
      'courses',
      async (id) => {
        // Views and completions are started together, so neither has to wait for the other.
        await CoreUtils.allPromises([CoreCourseLogHelper.syncSite(id), this.syncCompletions(id, force)]);
      },
      siteId,
    );
  }

  /** Syncs a course. There is no check whether it is needed, as it always is when there are changes. */
  syncCourseIfNeeded(courseId: number, courseName?: string, siteId?: string): Promise<CoreCourseSyncResult> {
    return this.syncCourse(courseId, courseName, siteId);
  }

  async syncCourse(
    courseId: number,
    courseName?: string,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<CoreCourseSyncResult> {
    // The work is passed as a function, so nothing is read or sent before startSync calls it.
    return this.startSync(courseId, siteId, () => this.syncCourseCompletion(courseId, siteId, courseName));
  }

  private async syncCompletions(siteId: string, force?: boolean): Promise<void> {
    const changes = await CoreCourseOffline.getAllManualCompletions(siteId);
    // The set leaves one sync per course: changes in the courses 5, 5 and 7 start two, for 5 and
    // 7. The rows themselves aren't passed on, as syncCourseCompletion reads them again.
    await CoreUtils.allPromises(
      [...new Set(changes.map(({ courseid }) => courseid))].map(async (courseId) => {
        // only used for the name of the course
        const course = await CoreUtils.ignoreErrors(CoreCourses.getUserCourse(courseId, true, siteId));
        // An empty display name falls back to the full name. If the course couldn't be read, the
        // name stays undefined and warnings show the course id.
        const name = course?.displayname || course?.fullname;
        const result = await (force
          ? this.syncCourse(courseId, name, siteId)
          : this.syncCourseIfNeeded(courseId, name, siteId));
        // the warnings are shown when the user opens the course
        await this.keepSyncWarnings(
          courseId,
          result.warnings.map(({ message }) => message),
          siteId,
        );
        // A course whose changes all gave way to later ones on the site triggers no event, though
        // its warnings are kept.
        if (result.updated)
          CoreEvents.trigger(CoreCourseSyncProvider.AUTO_SYNCED, { courseId, warnings: result.warnings }, siteId);
      }),
    );
  }

  private async syncCourseCompletion(
    courseId: number,
    siteId: string,
    courseName?: string,
  ): Promise<CoreCourseSyncResult> {
    const result: CoreCourseSyncResult = { warnings: [], updated: false };
    // A failed read counts as an empty list, so the length can be used without a further check.
    const getChanges = (): Promise<CoreCourseManualCompletionRecord[]> =>
      CoreUtils.ignoreErrors(CoreCourseOffline.getCourseManualCompletions(courseId, siteId), []);
    // This comes before the check of the connection, so a course without changes is synced without
    // an error even when offline.
    if (!(await getChanges()).length) {
      await this.setSyncTime(courseId, siteId);
      return result;
    }
    if (!CoreNetwork.isOnline()) throw new CoreNetworkError();

    // The flags ask for a fresh answer, without a stored one as a substitute, and without the
    // offline changes. If those were laid over it, each manual state would equal its own change,
    // and syncChange could never notice a difference.
    const statuses = await CoreCourse.getActivitiesCompletionStatus(
      courseId,
      siteId,
      undefined,
      false,
      true,
      false,
    ).catch((error: unknown): Record<number, CoreCourseActivityCompletionStatus> => {
      // If the course was deleted, the site refuses the changes, and they don't wait any longer.
      if (isGone(error)) return {};
      // Any other error ends the sync here, before a change was sent or deleted.
      throw error;
    });
    // read again after the wait, as the user may have made other changes
    const changes = await getChanges();
    // Even when one change fails, others may have reached the site already, so the course is
    // refreshed in both cases. The error then goes on to the caller and the sync time isn't set.
    try {
      await CoreUtils.allPromises(
        changes.map((change) => this.syncChange(change, statuses[change.cmid], result, siteId, courseName)),
      );
    } finally {
      // Changes that gave way don't set the updated flag, yet the site's state may differ from the
      // one shown so far, so they need a refresh too.
      const isOvertaken = changes.some((change) => isNewer(statuses[change.cmid], change));
      // if this fails, the pages read the course themselves
      if (result.updated || isOvertaken) await CoreUtils.ignoreErrors(this.refreshCourse(courseId, siteId));
    }
    await this.setSyncTime(courseId, siteId);
    return result;
  }

  private async syncChange(
    change: CoreCourseManualCompletionRecord,
    onlineStatus: CoreCourseActivityCompletionStatus | undefined,
    result: CoreCourseSyncResult,
    siteId: string,
    courseName?: string,
  ): Promise<void> {
    const { cmid, completed, courseid, timecompleted } = change;
    const warn = (error: string): void => {
      const params = { name: courseName || courseid, error };
      const message = Translate.instant('core.course.warningofflinemanualcompletiondeleted', params);
      result.warnings.push({ warningcode: 'apperror', message });
    };

    // The later change wins. Its state goes into the stored answers before the row is deleted, and
    // a warning follows only if the states differ: done here and done there needs none.
    if (isNewer(onlineStatus, change)) {
      await CoreCourse.rememberCompletion(cmid, !!onlineStatus.state, courseid, siteId);
      await CoreCourseOffline.deleteManualCompletion(cmid, siteId, timecompleted);
      if (onlineStatus.state !== completed) warn(Translate.instant('core.course.warningmanualcompletionmodified'));
      return;
    }
    try {
      await CoreCourse.markCompletedManuallyOnline(cmid, !!completed, siteId);
      await CoreCourse.rememberCompletion(cmid, !!completed, courseid, siteId);
    } catch (error) {
      // Only an error answered by the site is a refusal. After others, such as a lost connection,
      // the row stays for the next sync.
      if (!CoreUtils.isWebServiceError(error)) throw error;
      warn(CoreTextUtils.getErrorMessageFromError(error) ?? '');
    }
    // Reached after a success and after a refusal, as the row is settled in both cases.
    result.updated = true;
    await CoreCourseOffline.deleteManualCompletion(cmid, siteId, timecompleted);
  }

  private async refreshCourse(courseId: number, siteId: string): Promise<void> {
    await CoreCourse.invalidateSections(courseId, siteId);
    const comesWithActivities = (await CoreSites.getSite(siteId)).isVersionGreaterEqualThan('3.6');
    if (comesWithActivities) await CoreCourse.getSections(courseId, false, true, undefined, siteId);
    else await CoreCourse.getActivitiesCompletionStatus(courseId, siteId);
  }
}

/** Whether the site has got a later change, which was made on another device. */
function isNewer(
  status: CoreCourseActivityCompletionStatus | undefined,
  { timecompleted }: CoreCourseManualCompletionRecord,
): status is CoreCourseActivityCompletionStatus {
  // The site counts in seconds, the device in milliseconds. A status of 100 becomes 100000, which
  // isn't later than a change at 100500, so that change is sent. Equal times also favour the
  // device, and so does a missing status, as with a course that is gone.
  return !!status && status.timecompleted * 1000 > timecompleted;
}

export const CoreCourseSync = makeSingletonProxy(CoreCourseSyncProvider);
