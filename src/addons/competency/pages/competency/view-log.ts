/*
 * Reports the view of a competency in a plan or a course, first to the site and then to analytics.
 * The ids come from the source of the page, the competency and its name from the caller. The page
 * starts these functions without waiting for them, so a slow site doesn't hold up the display.
 */
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUtils } from '@/core/services/utils';
import type { AddonCompetencyCourseCompetenciesSource } from '../../classes/course-competencies-source';
import type { AddonCompetencyPlanCompetenciesSource } from '../../classes/plan-competencies-source';
import { AddonCompetencyPlanStatus } from '../../constants';
import { AddonCompetency } from '../../services/competency';

// The page is shown even if the site can't log the view, and the analytics event is sent in any case.

const type = CoreAnalyticsEventType.VIEW_ITEM;
const category = 'competency';

/** Views of drafts are not logged, as only their owner can see them. */
export async function logViewInPlan(
  { PLAN_ID: planid, user }: AddonCompetencyPlanCompetenciesSource,
  competencyid: number,
  name: string,
  planstatus?: number,
): Promise<void> {
  // Stops for DRAFT, which is 0, and for a status that isn't known. ACTIVE, which is 1, is the
  // lowest that is logged.
  if (!planstatus) return;
  const userid = user?.id;
  // A completed plan, with status 2, has an event name of its own; the other logged statuses share
  // one.
  const isComplete = planstatus === AddonCompetencyPlanStatus.COMPLETE;
  await CoreUtils.ignoreErrors(AddonCompetency.logCompetencyInPlanView(planid, competencyid, planstatus, name, userid));
  await CoreAnalytics.logEvent({
    type,
    name,
    ws: isComplete ? 'core_competency_user_competency_plan_viewed' : 'core_competency_user_competency_viewed_in_plan',
    data: { id: competencyid, category, planid, planstatus, userid },
    url: CoreUrlUtils.addParamsToUrl('/admin/tool/lp/user_competency_in_plan.php', { planid, userid, competencyid }),
  });
}

export async function logViewInCourse(
  { COURSE_ID: courseid, USER_ID, user }: AddonCompetencyCourseCompetenciesSource,
  competencyid: number,
  name: string,
): Promise<void> {
  // The event carries the id of the user that the source has loaded, if there is one, while the
  // call to the site gets USER_ID as the source holds it.
  const userid = user?.id;
  await CoreUtils.ignoreErrors(AddonCompetency.logCompetencyInCourseView(courseid, competencyid, name, USER_ID));
  await CoreAnalytics.logEvent({
    type,
    name,
    ws: 'core_competency_user_competency_viewed_in_course',
    data: { id: competencyid, category, courseid, userid },
    url: CoreUrlUtils.addParamsToUrl('/admin/tool/lp/user_competency_in_course.php', {
      courseid,
      competencyid,
      userid,
    }),
  });
}
