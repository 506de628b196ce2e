/*
 * Asks a site for the enrolment methods of a course and narrows the answer to those that can be
 * used in the app. The filtered list is built from the full one at each call, so both rest on the
 * same cached request. Reading and invalidating take the cache key from the same method, which
 * keeps them in step.
 */
import { Injectable } from '@angular/core';
import { CoreSiteUpdateFrequency } from '@/core/classes/site/constants';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import type { CoreEnrolAction } from '../constants';
import type { CoreEnrolMethodRecord } from '../types';
import { CoreEnrolDelegate } from './enrol-delegate';

export interface CoreEnrolMethodsOptions {
  type?: string;
  action?: CoreEnrolAction;
  siteId?: string;
}

const ROOT_CACHE_KEY = 'CoreEnrol:';
/** The key with which earlier versions of the app have stored the same answer. */
const FORMER_CACHE_KEY = 'qzCourses:enrolmentmethods:';

/** Reads the enrolment methods of courses. */
@Injectable({ providedIn: 'root' })
export class CoreEnrolService {
  /** All enrolment methods of a course, even if they are closed. */
  async getCourseEnrolmentMethods(courseId: number, siteId?: string): Promise<CoreEnrolMethodRecord[]> {
    const site = await CoreSites.getSite(siteId);
    return site.read<CoreEnrolMethodRecord[]>(
      'core_enrol_get_course_enrolment_methods',
      { courseid: courseId },
      {
        cacheKey: this.getCourseEnrolmentMethodsCacheKey(courseId),
        updateFrequency: CoreSiteUpdateFrequency.RARELY,
      },
    );
  }

  /** The enrolment methods that are open and that the app supports. */
  async getSupportedCourseEnrolmentMethods(
    courseId: number,
    { type, action, siteId }: CoreEnrolMethodsOptions = {},
  ): Promise<CoreEnrolMethodRecord[]> {
    // A type or action that is left out lets every method pass that test, while an open status and
    // support by the delegate are needed in any case. With the type "self", a guest method drops
    // out before the delegate is asked.
    return (await this.getCourseEnrolmentMethods(courseId, siteId)).filter(
      (method) =>
        (!type || method.type === type) &&
        CoreEnrolDelegate.isEnrolSupported(method.type) &&
        CoreUtils.isTrueOrOne(method.status) &&
        (!action || CoreEnrolDelegate.getEnrolmentAction(method.type) === action),
    );
  }

  getCourseEnrolmentMethodsCacheKey(courseId: number): string {
    return `${ROOT_CACHE_KEY}enrolmentmethods:${courseId}`;
  }

  async invalidateCourseEnrolmentMethods(courseId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // For course 5 this covers `CoreEnrol:enrolmentmethods:5` and `qzCourses:enrolmentmethods:5`.
    // The call rejects if either of the two fails.
    await Promise.all([
      site.invalidateWsCacheForKey(this.getCourseEnrolmentMethodsCacheKey(courseId)),
      site.invalidateWsCacheForKey(FORMER_CACHE_KEY + courseId),
    ]);
  }
}

export const CoreEnrol = makeSingletonProxy(CoreEnrolService);
