import { Injectable, type Type } from '@angular/core';
import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import type { CoreCoursesEnrolledCourse, CoreCoursesListedCourse } from '@/core/features/courses/types';
import { CoreEnrol } from '@/core/features/enrol/services/enrol';
import { CoreEnrolAction, CoreEnrolDelegate } from '@/core/features/enrol/services/enrol-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator, type CoreSiteNavigationOptions } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreCourseAnyCourse } from '../../types';
import { CoreCourse } from '../course';

export type CoreCourseWithEnrolment =
  | { enrolled: true; course: CoreCoursesEnrolledCourse }
  | { enrolled: false; course: CoreCoursesListedCourse };

/** Whether somebody who is not enrolled can look into a course. */
export interface CoreCourseGuestAccessInfo {
  guestAccess: boolean;
  /** Whether the user has to enter something first. */
  requiresUserInput?: boolean;
  /** The same, under its old name. */
  passwordRequired?: boolean;
}

/** Who gets into which course, and how. */
@Injectable({ providedIn: 'root' })
export class CoreCourseAccess {
  /**
   * A course, by the way in which the user knows it.
   *
   * @param preferCache Whether what the device knows of the user's courses will do, however old it is.
   */
  async getCourse(courseId: number, siteId?: string, preferCache?: boolean): Promise<CoreCourseWithEnrolment> {
    try {
      return { enrolled: true, course: await CoreCourses.getUserCourse(courseId, preferCache, siteId) };
    } catch {
      if (preferCache) return this.getCourse(courseId, siteId); // the user may have been enrolled since
      return { enrolled: false, course: await CoreCourses.getCourseByField('id', courseId, siteId) };
    }
  }

  /** Opens a course of which only the id is known. */
  async getAndOpenCourse(courseId: number, params?: Record<string, unknown>, siteId?: string): Promise<void> {
    const loading = CoreDomUtils.startModalLoading();
    let course: CoreCourseAnyCourse = { id: courseId }; // enough to open it, and to tell there what is wrong
    try {
      ({ course } = await this.getCourse(courseId, siteId, true));
    } catch {
      // see above
    } finally {
      await loading.dismiss();
    }
    await this.openCourse(course, { params, siteId });
  }

  async openCourse(course: CoreCourseAnyCourse, { siteId, ...navOptions }: CoreSiteNavigationOptions = {}): Promise<void> {
    if (!siteId || siteId === CoreSites.getCurrentSiteId()) {
      await CoreCourse.openCourse(course, navOptions);
      return;
    }
    await CoreNavigator.navigateToSitePath(`course/${course.id}`, { ...navOptions, siteId, params: { ...navOptions.params, course } });
  }

  /** The pages of a course's summary, which load when they are needed. */
  async getCourseSummaryRouteModule(): Promise<Type<unknown>> {
    return (await import('../../course-summary-lazy.module')).CoreCourseSummaryLazyModule;
  }

  /** Shows what a course is about, over the current page. */
  async openCourseSummary(course: CoreCourseAnyCourse): Promise<void> {
    const { CoreCourseSummaryPage } = await import('../../course-summary-lazy.module');
    await CoreDomUtils.openSideModal({ component: CoreCourseSummaryPage, componentProps: { courseId: course.id, course } });
  }

  /** Whether the site lets the user into a course; offline, whether it did the last time. */
  async userHasAccessToCourse(courseId: number): Promise<boolean> {
    const preSets: CoreSiteWSPreSets = CoreNetwork.isOnline()
      ? { getFromCache: false, emergencyCache: false }
      : { getCacheUsingCacheKey: true, omitExpires: true, forceOffline: true };
    return CoreUtils.promiseWorks(CoreCourse.getSections(courseId, true, true, preSets, undefined, false));
  }

  /** Whether the user can look into a course only as a guest. Never rejects. */
  async courseUsesGuestAccessInfo(courseId: number, siteId?: string): Promise<CoreCourseGuestAccessInfo> {
    const info: CoreCourseGuestAccessInfo = { guestAccess: false };
    try {
      const isIn = await CoreUtils.promiseWorks(CoreCourses.getUserCourse(courseId, true, siteId)) // nobody should wait for what is known
        || await CoreUtils.promiseWorks(CoreCourses.getUserCourse(courseId, false, siteId))
        || await CoreUtils.promiseWorks(CoreCourses.getCourse(courseId, siteId));
      if (isIn) return info;

      const methods = await CoreEnrol.getSupportedCourseEnrolmentMethods(courseId, { action: CoreEnrolAction.GUEST, siteId });
      const open = (await Promise.all(methods.map((method) => CoreEnrolDelegate.canAccess(method)))).filter(({ canAccess }) => canAccess);
      const inputs = open.map(({ requiresUserInput }) => requiresUserInput);
      info.guestAccess = open.length > 0;
      info.requiresUserInput = inputs.includes(false) ? false : inputs.find((needed) => needed !== undefined); // one easy way is enough
      info.passwordRequired = info.requiresUserInput;
    } catch {
      // what is not known to be open counts as closed
    }
    return info;
  }
}
