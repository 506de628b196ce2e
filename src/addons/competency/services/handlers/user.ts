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
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_COMPETENCY_COMPETENCIES_PAGE, ADDON_COMPETENCY_LEARNING_PLANS_PAGE } from '../../constants';

/** Leads to the learning plans of somebody, and in a course to how well a participant masters what it is about. */
@Injectable({ providedIn: 'root' })
export class AddonCompetencyUserHandlerService implements CoreUserDelegateHandler {
  readonly name = 'AddonCompetency';
  readonly priority = 100;
  readonly type = CoreUserDelegateService.TYPE_NEW_PAGE;
  readonly cacheEnabled = true;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async isEnabledForContext(context: CoreUserHandlerContext): Promise<boolean> {
    const isMenu = context === CoreUserHandlerContext.USER_MENU;
    const feature = isMenu ? 'CoreMainMenuDelegate_AddonCompetency' : 'CoreUserDelegate_AddonCompetency:learningPlan';
    return CoreSites.getCurrentSite()?.isFeatureDisabled(feature) === false;
  }

  async isEnabledForUser({ id }: CoreUserBasicData, context: CoreUserHandlerContext, courseId = 0): Promise<boolean> {
    const { AddonCompetency } = await import('../competency');
    if (context === CoreUserHandlerContext.COURSE) return AddonCompetency.canViewUserCompetenciesInCourse(courseId, id);
    return AddonCompetency.getLearningPlans(id).then(
      (plans) => plans.length > 0,
      () => false,
    );
  }

  getDisplayData(user: CoreUserBasicData, context: CoreUserHandlerContext): CoreUserHandlerDisplayData {
    const isCourse = context === CoreUserHandlerContext.COURSE;
    return {
      icon: isCourse ? 'fas-award' : 'fas-route',
      title: isCourse ? 'addon.competency.competencies' : 'addon.competency.learningplans',
      class: 'addon-competency-handler',
      action: (event, { id }, _, courseId) => {
        event.preventDefault();
        event.stopPropagation();
        void (isCourse
          ? CoreNavigator.navigateToSitePath(
              `course/${courseId}/${PARTICIPANTS_PAGE_NAME}/${id}/${ADDON_COMPETENCY_COMPETENCIES_PAGE}`,
            )
          : CoreNavigator.navigateToSitePath(ADDON_COMPETENCY_LEARNING_PLANS_PAGE, { params: { userId: id } }));
      },
    };
  }
}

export const AddonCompetencyUserHandler = makeSingletonProxy(AddonCompetencyUserHandlerService);
