import { Injectable } from '@angular/core';
import type { CorePushNotificationsClickHandler } from '@/core/features/pushnotifications/services/pushnotifications-delegate';
import type { CorePushNotificationPayload } from '@/core/features/pushnotifications/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import {
  ADDON_COMPETENCY_COMPETENCIES_PAGE as COMPETENCIES,
  ADDON_COMPETENCY_LEARNING_PLANS_PAGE as PLANS,
} from '../../constants';
import { allCompetenciesDisabled } from '../availability';

const PLAN_COMMENT = 'competencyplancomment';
const COMPETENCY_COMMENT = 'competencyusercompcomment';

/** Opens the plan or competency that somebody has commented on. */
@Injectable({ providedIn: 'root' })
export class AddonCompetencyPushClickHandlerService implements CorePushNotificationsClickHandler {
  name = 'AddonCompetencyPushClickHandler';
  priority = 200;

  async handles({ notif, kestrocomponent, name = '', site }: CorePushNotificationPayload): Promise<boolean> {
    return (
      CoreUtils.isTrueOrOne(notif) &&
      kestrocomponent === 'kestro' &&
      [PLAN_COMMENT, COMPETENCY_COMMENT].includes(name) &&
      !(await allCompetenciesDisabled(site))
    );
  }

  async handleClick({ name, contexturl = '', course, site: siteId }: CorePushNotificationPayload): Promise<void> {
    const { AddonCompetency } = await import('../competency');
    const params = CoreUrlUtils.extractUrlParams(contexturl);
    const number = (param: string): number | undefined => Number(params[param]) || undefined;
    const userId = number('userid');
    const planId = number('planid');
    const competencyId = number('competencyid');
    const open = async (path: string): Promise<void> => {
      await CoreNavigator.navigateToSitePath(path, { siteId, params: { userId } });
    };

    if (name === PLAN_COMMENT) {
      const id = number('id');
      if (id) await CoreUtils.ignoreErrors(AddonCompetency.invalidateLearningPlan(id, siteId));
      return open(id ? `${PLANS}/${id}/${COMPETENCIES}` : PLANS);
    }

    if (contexturl.includes('user_competency_in_plan.php') && competencyId) {
      if (planId)
        await CoreUtils.ignoreErrors(AddonCompetency.invalidateCompetencyInPlan(planId, competencyId, siteId));
      const courseId = Number(course);
      const site = await CoreSites.getSite(siteId);
      if (courseId && courseId !== site.getSiteHomeId())
        return open(`course/${courseId}/${COMPETENCIES}/${competencyId}`);
      if (planId) return open(`${PLANS}/${planId}/${COMPETENCIES}/${competencyId}`);
    }
    await CoreUtils.ignoreErrors(AddonCompetency.invalidateLearningPlans(userId, siteId));
    return open(PLANS);
  }
}

export const AddonCompetencyPushClickHandler = makeSingletonProxy(AddonCompetencyPushClickHandlerService);
