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
  { enrolled: true; course: CoreCoursesEnrolledCourse } | { enrolled: false; course: CoreCoursesListedCourse };

/** How long the site may take to say whether the user can enter a course, before what is stored counts. In milliseconds. */
const ANSWER_PATIENCE = 3000;

/** Whether people who are not enrolled can view a course. */
export interface CoreCourseGuestAccessInfo {
  guestAccess: boolean;
  /** Whether they have to enter something first, such as a password. */
  requiresUserInput?: boolean;
  /** The same as `requiresUserInput`, under its old name. */
  passwordRequired?: boolean;
}

/** Finds out who can enter a course, and opens courses. */
@Injectable({ providedIn: 'root' })
export class CoreCourseAccess {
  /**
   * Reads a course from the user's own courses or, if it isn't there, from all courses.
   *
   * @param preferCache Whether a stored list of the user's courses may be used, whatever its age.
   */
  async getCourse(courseId: number, siteId?: string, preferCache?: boolean): Promise<CoreCourseWithEnrolment> {
    try {
      return { enrolled: true, course: await CoreCourses.getUserCourse(courseId, preferCache, siteId) };
    } catch {
      // the user may have been enrolled after the list was stored
      if (preferCache) return this.getCourse(courseId, siteId);
      return { enrolled: false, course: await CoreCourses.getCourseByField('id', courseId, siteId) };
    }
  }

  /** Opens a course when only its id is known. */
  async getAndOpenCourse(courseId: number, params?: Record<string, unknown>, siteId?: string): Promise<void> {
    const loading = CoreDomUtils.startModalLoading();
    // With the id alone, the page of the course can open, and shows the error there.
    let course: CoreCourseAnyCourse = { id: courseId };
    try {
      ({ course } = await this.getCourse(courseId, siteId, true));
    } catch {
      // the page of the course shows the error
    } finally {
      await loading.dismiss();
    }
    await this.openCourse(course, { params, siteId });
  }

  async openCourse(
    course: CoreCourseAnyCourse,
    { siteId, ...navOptions }: CoreSiteNavigationOptions = {},
  ): Promise<void> {
    if (!siteId || siteId === CoreSites.getCurrentSiteId()) {
      await CoreCourse.openCourse(course, navOptions);
      return;
    }
    await CoreNavigator.navigateToSitePath(`course/${course.id}`, {
      ...navOptions,
      siteId,
      params: { ...navOptions.params, course },
    });
  }

  /** The module with the pages of a course's summary, which is loaded when it is needed. */
  async getCourseSummaryRouteModule(): Promise<Type<unknown>> {
    return (await import('../../course-summary-lazy.module')).CoreCourseSummaryLazyModule;
  }

  /** Shows the summary of a course in a panel above the current page. */
  async openCourseSummary(course: CoreCourseAnyCourse): Promise<void> {
    const { CoreCourseSummaryPage } = await import('../../course-summary-lazy.module');
    await CoreDomUtils.openSideModal({
      component: CoreCourseSummaryPage,
      componentProps: { courseId: course.id, course },
    });
  }

  /** Whether the user can enter a course. Without a connection, whether that was possible the last time. */
  async userHasAccessToCourse(courseId: number): Promise<boolean> {
    const read = (preSets: CoreSiteWSPreSets): Promise<unknown> =>
      CoreCourse.getSections(courseId, true, true, preSets, undefined, false);
    const findStored = (): Promise<boolean> =>
      CoreUtils.promiseWorks(read({ getCacheUsingCacheKey: true, omitExpires: true, forceOffline: true }));
    if (!CoreNetwork.isOnline()) return findStored();

    const answer = read({ getFromCache: false, emergencyCache: false }).then(
      () => true,
      // a site that can't be reached has not refused the user
      (error: unknown) => !CoreUtils.isWebServiceError(error) && findStored(),
    );
    // a site that doesn't answer keeps nobody out of a course that is on the device
    const lastAnswer = CoreUtils.wait(ANSWER_PATIENCE).then(async () => (await findStored()) || answer);
    return Promise.race([answer, lastAnswer]);
  }

  /** Whether the user can only enter a course as a guest. Never rejects. */
  async courseUsesGuestAccessInfo(courseId: number, siteId?: string): Promise<CoreCourseGuestAccessInfo> {
    const info: CoreCourseGuestAccessInfo = { guestAccess: false };
    try {
      // the stored list of courses comes first, as it needs no waiting
      const isIn =
        (await CoreUtils.promiseWorks(CoreCourses.getUserCourse(courseId, true, siteId))) ||
        (await CoreUtils.promiseWorks(CoreCourses.getUserCourse(courseId, false, siteId))) ||
        (await CoreUtils.promiseWorks(CoreCourses.getCourse(courseId, siteId)));
      if (isIn) return info;

      const methods = await CoreEnrol.getSupportedCourseEnrolmentMethods(courseId, {
        action: CoreEnrolAction.GUEST,
        siteId,
      });
      const open = (await Promise.all(methods.map((method) => CoreEnrolDelegate.canAccess(method)))).filter(
        ({ canAccess }) => canAccess,
      );
      const inputs = open.map(({ requiresUserInput }) => requiresUserInput);
      info.guestAccess = open.length > 0;
      // if there are several ways, one without input is enough
      info.requiresUserInput = inputs.includes(false) ? false : inputs.find((needed) => needed !== undefined);
      info.passwordRequired = info.requiresUserInput;
    } catch {
      // if this can't be found out, the course counts as closed for guests
    }
    return info;
  }
}
