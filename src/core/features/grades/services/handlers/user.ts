/*
 * Decides where the grades entry appears and what it opens. The context splits all of the logic:
 * in a course the entry concerns the user being looked at, elsewhere the user of the current site.
 * The context check looks at the site's settings and at grades in general, the user check at one
 * person, and the display data carries the action that navigates. The grades service is imported
 * inside the checks, so loading this code doesn't load it.
 */
import { Injectable } from '@angular/core';
import { PARTICIPANTS_PAGE_NAME } from '@/core/features/user/constants';
import {
  type CoreUserBasicData,
  type CoreUserDelegateHandler,
  CoreUserDelegateService,
  CoreUserHandlerContext,
  type CoreUserHandlerDisplayData,
} from '@/core/features/user/services/user-delegate';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { GRADES_PAGE_NAME } from '../../constants';

/**
 * Adds an entry for the grades: to the user menu for the user's own, and to the profiles of participants for theirs.
 */
@Injectable({ providedIn: 'root' })
export class CoreGradesUserHandlerService implements CoreUserDelegateHandler {
  readonly name = 'CoreGrades';
  readonly priority = 500;
  readonly type = CoreUserDelegateService.TYPE_NEW_PAGE;
  readonly cacheEnabled = true;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async isEnabledForContext(context: CoreUserHandlerContext, courseId?: number): Promise<boolean> {
    const isMenu = context === CoreUserHandlerContext.USER_MENU;
    const feature = isMenu ? 'CoreMainMenuDelegate_CoreGrades' : 'CoreUserDelegate_CoreGrades:viewGrades';
    // Without a current site the result is undefined, which differs from false and so counts as
    // disabled too.
    if (CoreSites.getCurrentSite()?.isFeatureDisabled(feature) !== false) return false;

    const { CoreGrades } = await import('../grades');
    // In a course, a failed check counts as not enabled instead of rejecting.
    return context === CoreUserHandlerContext.COURSE
      ? CoreUtils.ignoreErrors(CoreGrades.isPluginEnabledForCourse(courseId), false)
      : CoreGrades.isCourseGradesEnabled();
  }

  async isEnabledForUser(
    { id }: CoreUserBasicData,
    context: CoreUserHandlerContext,
    courseId?: number,
  ): Promise<boolean> {
    // Outside courses the entry leads to the app user's own grades, so it must not appear for
    // anybody else.
    if (context !== CoreUserHandlerContext.COURSE) return id === CoreSites.getCurrentSiteUserId();
    const { CoreGrades } = await import('../grades');
    // The table itself is requested, and a failure means no entry. A missing or zero course id
    // gives false without a request.
    return !!courseId && CoreUtils.promiseWorks(CoreGrades.getCourseGradesTable(courseId, id));
  }

  getDisplayData(user: CoreUserBasicData, context: CoreUserHandlerContext): CoreUserHandlerDisplayData {
    const isCourse = context === CoreUserHandlerContext.COURSE;
    return {
      icon: 'fas-chart-bar',
      title: 'core.grades.grades',
      class: isCourse ? 'core-grades-user-handler' : 'core-grades-coursesgrades-handler',
      // The ids come from the arguments of the click, while the kind of page was settled when the
      // display data was made. User 12 in course 7 gives "course/7/", the participants page,
      // "/12/" and the grades page.
      action: (event, { id }, _, courseId) => {
        event.preventDefault();
        event.stopPropagation();
        const path = isCourse
          ? `course/${courseId}/${PARTICIPANTS_PAGE_NAME}/${id}/${GRADES_PAGE_NAME}`
          : GRADES_PAGE_NAME;
        void CoreNavigator.navigateToSitePath(path);
      },
    };
  }
}

export const CoreGradesUserHandler = makeSingletonProxy(CoreGradesUserHandlerService);
