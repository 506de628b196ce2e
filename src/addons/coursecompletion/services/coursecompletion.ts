import { Injectable } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreSites, type CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreRxUtils } from '@/core/singletons/streams';
import { ADDON_COURSECOMPLETION_NOT_TRACKED, ADDON_COURSECOMPLETION_SELF_CRITERION } from '../constants';
import type { AddonCourseCompletionCourseCompletionStatus } from '../types';

export type * from '../types';

export interface AddonCourseCompletionReadOptions {
  /** The user of the site by default. */
  userId?: number;
  preSets?: CoreSiteWSPreSets;
  siteId?: string;
  readingStrategy?: CoreSitesReadingStrategy;
}

/** Whether people have completed their courses, and what is still asked of them. */
@Injectable({ providedIn: 'root' })
export class AddonCourseCompletionProvider {
  private readonly logger = CoreLogger.getInstance('AddonCourseCompletion');

  getCompletionObservable(
    courseId: number,
    { userId, preSets, siteId, readingStrategy }: AddonCourseCompletionReadOptions = {},
  ): Observable<AddonCourseCompletionCourseCompletionStatus> {
    return CoreRxUtils.observableFromAsync(async () => {
      const site = await CoreSites.getSite(siteId);
      const userid = userId || site.getUserId();
      this.logger.debug(`Get completion for course ${courseId} and user ${userid}`);
      return site
        .readObservable<{ completionstatus: AddonCourseCompletionCourseCompletionStatus }>(
          'core_completion_get_course_completion_status',
          { courseid: courseId, userid },
          {
            ...preSets,
            cacheKey: this.getCompletionCacheKey(courseId, userid),
            updateFrequency: CoreSiteUpdateFrequency.SOMETIMES,
            cacheErrors: [ADDON_COURSECOMPLETION_NOT_TRACKED],
            ...CoreSites.getReadingStrategyPreSets(readingStrategy),
          },
        )
        .pipe(map(({ completionstatus }) => completionstatus));
    });
  }

  getCompletion(
    courseId: number,
    userId?: number,
    preSets?: CoreSiteWSPreSets,
    siteId?: string,
  ): Promise<AddonCourseCompletionCourseCompletionStatus> {
    return CoreRxUtils.promiseOfFirstValue(this.getCompletionObservable(courseId, { userId, preSets, siteId }));
  }

  getCompletionCacheKey(courseId: number, userId: number): string {
    return `qzaCourseCompletion:view:${courseId}:${userId}`;
  }

  async invalidateCourseCompletion(courseId: number, userId?: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(this.getCompletionCacheKey(courseId, userId || site.getUserId()));
  }

  /** Key of the text that says how far somebody has got. */
  getCompletedStatusText({ completed, completions }: AddonCourseCompletionCourseCompletionStatus): string {
    if (completed) return 'addon.coursecompletion.completed';
    const hasStarted = completions.some(({ timecompleted, complete }) => timecompleted || complete);
    return hasStarted ? 'addon.coursecompletion.inprogress' : 'addon.coursecompletion.notyetstarted';
  }

  /** Whether the user may say that the course is completed, and has not done so yet. */
  canMarkSelfCompleted(userId: number, { completions }: AddonCourseCompletionCourseCompletionStatus): boolean {
    if (userId !== CoreSites.getCurrentSiteUserId()) return false;
    return completions.filter(({ type }) => type === ADDON_COURSECOMPLETION_SELF_CRITERION).at(-1)?.complete === false;
  }

  async markCourseAsSelfCompleted(courseId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const { status } = await site.write<{ status: boolean }>(
      'core_completion_mark_course_self_completed',
      { courseid: courseId },
      { membersExpected: { status: 'boolean' } },
    );
    if (!status) throw new CoreError('Cannot mark course as self completed');
  }

  isPluginViewEnabled(): boolean {
    return CoreSites.isLoggedIn();
  }

  /** Whether a course says when it is completed. Rejects when the user is not enrolled in it. */
  async isPluginViewEnabledForCourse(courseId?: number, preferCache = true): Promise<boolean> {
    if (!courseId) return false;
    const { enablecompletion, completionhascriteria } = await CoreCourses.getUserCourse(courseId, preferCache);
    return !CoreUtils.isFalseOrZero(enablecompletion) && !CoreUtils.isFalseOrZero(completionhascriteria);
  }

  /** Whether the user of the site may see how far somebody has got. */
  async isPluginViewEnabledForUser(courseId: number, userId?: number, siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    const id = site.getId();
    if (!userId || userId === site.getUserId()) {
      const course = await CoreCourses.getUserCourse(courseId, true, id).catch(() => undefined);
      if (course?.completionhascriteria !== undefined) return true;
    }

    try {
      await this.getCompletion(courseId, userId, { emergencyCache: false }, id);
      return true;
    } catch (error) {
      if (CoreUtils.isWebServiceError(error)) return false;
      // a stored answer of any age will do
      return CoreUtils.promiseWorks(this.getCompletion(courseId, userId, { omitExpires: true }, id));
    }
  }
}

export const AddonCourseCompletion = makeSingletonProxy(AddonCourseCompletionProvider);
