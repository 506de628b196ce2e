import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreWSError } from '@/core/classes/errors/ws-error';
import { sendOrStore } from '@/core/classes/send-or-store';
import type { CoreSite } from '@/core/classes/site/site';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { ACTION_VIEW, EVENT_MY_COURSES_UPDATED } from '@/core/features/courses/constants';
import { CoreSites } from '@/core/services/sites';
import { CoreSiteClock } from '@/core/services/sites/clock';
import { CoreUtils } from '@/core/services/utils';
import type { CoreWSExternalWarning } from '@/core/services/ws/types';
import { CoreEvents } from '@/core/singletons/events';
import { CoreCourseCompletionState, CoreCourseCompletionTracking } from '../../constants';
import type {
  CoreCourseActivityCompletionStatus,
  CoreCourseCompletionResult,
  CoreCourseModuleCompletionData,
  CoreCourseWSSection,
} from '../../types';
import { CoreCourseOffline } from '../course-offline';
import { getActivitiesCompletionCacheKey, getModuleCacheKey, getSectionsCacheKey } from './cache-keys';
import { CoreCourseContents } from './contents';
import { CoreCourseModules } from './modules';

interface StatusAnswer {
  status: boolean;
  warnings?: CoreWSExternalWarning[];
}

interface StatusesAnswer {
  statuses?: CoreCourseActivityCompletionStatus[];
}

/** Reads and changes which activities the user has completed. */
@Injectable({ providedIn: 'root' })
export class CoreCourseCompletion {
  private readonly contents = inject(CoreCourseContents);
  private readonly modules = inject(CoreCourseModules);

  /**
   * The completion of all activities of a course, by course module id.
   *
   * @param includeOffline Whether to include changes that wait on the device.
   */
  async getActivitiesCompletionStatus(
    courseId: number,
    siteId?: string,
    userId?: number,
    forceCache = false,
    ignoreCache = false,
    includeOffline = true,
  ): Promise<Record<number, CoreCourseActivityCompletionStatus>> {
    const site = await CoreSites.getSite(siteId);
    const user = userId || site.getUserId();
    const name = 'core_completion_get_activities_completion_status';
    const { statuses } = await site.read<StatusesAnswer>(
      name,
      { courseid: courseId, userid: user },
      {
        cacheKey: getActivitiesCompletionCacheKey(courseId, user),
        ...(forceCache ? { omitExpires: true } : ignoreCache && { getFromCache: false, emergencyCache: false }),
      },
    );
    if (!statuses) throw new CoreError(`WS ${name} failed`);

    const byModule: Record<number, CoreCourseActivityCompletionStatus> = {};
    for (const status of statuses) byModule[status.cmid] = status;
    if (!includeOffline) return byModule;

    const changes = await CoreUtils.ignoreErrors(
      CoreCourseOffline.getCourseManualCompletions(courseId, site.getId()),
      [],
    );
    for (const { cmid, completed } of changes) {
      const status = byModule[cmid];
      if (status?.tracking !== CoreCourseCompletionTracking.COMPLETION_TRACKING_MANUAL) continue;
      status.state = completed;
      status.offline = true;
    }
    return byModule;
  }

  /** Marks an activity as done or not done. Without a connection, the change is stored and sent later. */
  async markCompletedManually(
    cmId: number,
    completed: boolean,
    courseId: number,
    _courseName?: string,
    siteId: string = CoreSites.getCurrentSiteId(),
  ): Promise<CoreCourseCompletionResult> {
    const result = await sendOrStore({
      siteId,
      dropsOlderIfRefused: true,
      send: async () => {
        // If an older change waits on the device, it is replaced first. A sync that runs at the same time could send it
        // after this one otherwise.
        if (await CoreUtils.promiseWorks(CoreCourseOffline.getManualCompletion(cmId, siteId)))
          await CoreCourseOffline.markCompletedManually(cmId, completed, courseId, undefined, siteId);
        const answer = await this.markCompletedManuallyOnline(cmId, completed, siteId);
        await CoreUtils.ignoreErrors(this.modules.invalidateModule(cmId, siteId));
        await this.rememberCompletion(cmId, completed, courseId, siteId);
        return answer;
      },
      rows: () => CoreCourseOffline.toCompletionRow(cmId, completed, courseId, siteId),
      forget: () => CoreCourseOffline.deleteManualCompletion(cmId, siteId),
    });
    return result || { status: true, offline: true };
  }

  /**
   * Tells the stored answers what the site has just got. The connection may be lost before the course is read again, and
   * the activity must not be shown with its old state then. To be called while the device still keeps the change, as the
   * app may end at any time. Never rejects.
   */
  async rememberCompletion(cmId: number, completed: boolean, courseId: number, siteId: string): Promise<void> {
    await CoreUtils.ignoreErrors(this.changeStoredState(cmId, completed, courseId, siteId));
  }

  private async changeStoredState(cmId: number, completed: boolean, courseId: number, siteId: string): Promise<void> {
    const { COMPLETION_COMPLETE, COMPLETION_INCOMPLETE } = CoreCourseCompletionState;
    const site = await CoreSites.getSite(siteId);
    const change = {
      state: completed ? COMPLETION_COMPLETE : COMPLETION_INCOMPLETE,
      timecompleted: CoreSiteClock.timestamp(site),
    };
    for (const key of [getSectionsCacheKey(courseId), getModuleCacheKey(cmId)]) {
      await site.changeInCache<CoreCourseWSSection[] | object>(key, (sections) => {
        // another answer with the basic information is stored with the same key
        if (!Array.isArray(sections)) return;
        const module = (sections as CoreCourseWSSection[])
          .flatMap(({ modules }) => modules)
          .find(({ id }) => id === cmId);
        if (module?.completiondata) Object.assign(module.completiondata, change);
      });
    }
    await site.changeInCache<StatusesAnswer>(
      getActivitiesCompletionCacheKey(courseId, site.getUserId()),
      ({ statuses }) => {
        const status = statuses?.find(({ cmid }) => cmid === cmId);
        if (status) Object.assign(status, change);
      },
    );
  }

  async markCompletedManuallyOnline(
    cmId: number,
    completed: boolean,
    siteId?: string,
  ): Promise<CoreCourseCompletionResult> {
    const site = await CoreSites.getSite(siteId);
    const result = await site.write<StatusAnswer>(
      'core_completion_update_activity_completion_status_manually',
      { cmid: cmId, completed },
      {
        membersExpected: { status: 'boolean' },
      },
    );
    if (!result.status) {
      // the error code marks this as a refusal by the site
      throw new CoreWSError(
        result.warnings?.[0] ?? { errorcode: 'cannotchangecompletion', message: 'Cannot change completion.' },
      );
    }
    return result;
  }

  /** Whether the activity may become complete when the user views it. */
  isIncompleteAutomaticCompletion({
    tracking,
    state,
  }: Pick<CoreCourseModuleCompletionData, 'tracking' | 'state'>): boolean {
    return (
      tracking === CoreCourseCompletionTracking.COMPLETION_TRACKING_AUTOMATIC &&
      state === CoreCourseCompletionState.COMPLETION_INCOMPLETE
    );
  }

  /** To be called when the user has viewed an activity. If that may have completed it, the course is read again. */
  checkModuleCompletion(courseId: number, completion?: CoreCourseModuleCompletionData): void {
    if (!completion || !this.isIncompleteAutomaticCompletion(completion)) return;

    void CoreUtils.ignoreErrors(this.contents.invalidateSections(courseId)).then(() => {
      CoreEvents.trigger(CoreEvents.COMPLETION_MODULE_VIEWED, { courseId, cmId: completion.cmid });
    });
  }

  /** Logs on the site that the user has viewed a course. */
  async logView(courseId: number, sectionNumber?: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const name = 'core_course_view_course';
    const params = { courseid: courseId, ...(sectionNumber !== undefined && { sectionnumber: sectionNumber }) };
    const { status } = await site.write<StatusAnswer>(name, params);
    if (!status) throw new CoreError(`WS ${name} failed.`);

    CoreEvents.trigger(EVENT_MY_COURSES_UPDATED, { courseId, action: ACTION_VIEW }, site.getId());
  }

  /** Whether the course can show activities with an indentation. */
  async isCourseIndentationEnabled(site: CoreSite, courseId: number): Promise<boolean> {
    if (!site.isVersionGreaterEqualThan('4.0')) return false;
    const { courseformatoptions = [] } = await CoreCourses.getCourseByField('id', courseId, site.getId());
    return courseformatoptions.some(({ name, value }) => name === 'indentation' && value === '1');
  }
}
