/*
 * Picks the source of competencies for a page from the parameters of its route. A plan wins over a
 * course, and the lookup goes through the tracker with a class and the arguments for it.
 */
import type { ActivatedRoute } from '@angular/router';
import { CoreRoutedItemsManagerSourcesTracker } from '@/core/classes/items-management/routed-items-manager-sources-tracker';
import { CoreNavigator } from '@/core/services/navigator';
import { AddonCompetencyCourseCompetenciesSource } from './course-competencies-source';
import { AddonCompetencyPlanCompetenciesSource } from './plan-competencies-source';

export type AddonCompetencyCompetenciesSource =
  AddonCompetencyPlanCompetenciesSource | AddonCompetencyCourseCompetenciesSource;

/** The list that a page belongs to: that of a plan, else that of a course. Throws when the route has neither. */
export function getCompetenciesSource(route: ActivatedRoute): AddonCompetencyCompetenciesSource {
  // An id of 0 counts as no plan, so such a route goes on to the course and throws if that is
  // missing too.
  const planId = CoreNavigator.getRouteNumberParam('planId', { route });
  return planId
    ? CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonCompetencyPlanCompetenciesSource, [planId])
    : getCourseCompetenciesSource(route);
}

export function getCourseCompetenciesSource(route: ActivatedRoute): AddonCompetencyCourseCompetenciesSource {
  // Same order as in the constructor and in getSourceId. The user may be missing, which means the
  // current one.
  return CoreRoutedItemsManagerSourcesTracker.getOrCreateSource(AddonCompetencyCourseCompetenciesSource, [
    CoreNavigator.getRequiredRouteNumberParam('courseId', { route }),
    CoreNavigator.getRouteNumberParam('userId', { route }),
  ]);
}
