/*
 * Adds a competencies tab to courses and downloads its data for offline use. Whether a course gets
 * the tab is answered by the navigation options if they say so, and otherwise by asking for its
 * competencies; the invalidation follows the same split. The competency service is imported on
 * demand, so registering this handler does not load it.
 */
import { Injectable } from '@angular/core';
import { CoreCourseAccessDataType } from '@/core/features/course/constants';
import type {
  CoreCourseAccessData,
  CoreCourseOptionsHandler,
  CoreCourseOptionsHandlerData,
} from '@/core/features/course/services/course-options-delegate';
import type { CoreCourseAnyCourse, CoreCourseOptions } from '@/core/features/course/types';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy } from '@/core/singletons';
import { ADDON_COMPETENCY_COMPETENCIES_PAGE } from '../../constants';

/** Shows people what a course is about, and how well they master it. */
@Injectable({ providedIn: 'root' })
export class AddonCompetencyCourseOptionHandlerService implements CoreCourseOptionsHandler {
  readonly name = 'AddonCompetency';
  readonly priority = 300;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async isEnabledForCourse(
    courseId: number,
    { type }: CoreCourseAccessData,
    navOptions?: CoreCourseOptions,
  ): Promise<boolean> {
    if (type === CoreCourseAccessDataType.ACCESS_GUEST) return false;
    // An explicit false counts as an answer too; only undefined leads on to the request.
    if (navOptions?.['competencies'] !== undefined) return navOptions['competencies'];

    const { AddonCompetency } = await import('../competency');
    // A failed request becomes undefined, which is not strictly false, so the tab stays hidden
    // below.
    const competencies = await CoreUtils.ignoreErrors(AddonCompetency.getCourseCompetencies(courseId));
    // teachers who manage the competencies of the course do that on the site, and get no tab
    return competencies?.canmanagecoursecompetencies === false;
  }

  async invalidateEnabledForCourse(courseId: number, navOptions?: CoreCourseOptions): Promise<void> {
    // The options decided without a stored answer, so there is nothing to invalidate.
    if (navOptions?.['competencies'] !== undefined) return;
    await (await import('../competency')).AddonCompetency.invalidateCourseCompetencies(courseId);
  }

  getDisplayData(): CoreCourseOptionsHandlerData {
    return {
      title: 'addon.competency.competencies',
      class: 'addon-competency-course-handler',
      page: ADDON_COMPETENCY_COMPETENCIES_PAGE,
    };
  }

  async prefetch({ id: courseId }: CoreCourseAnyCourse): Promise<void> {
    const [{ AddonCompetency }, { CoreFilterHelper }] = await Promise.all([
      import('../competency'),
      import('@/core/features/filter/services/filter-helper'),
    ]);
    // The last argument skips the cache, so a download replaces old answers instead of reading
    // them again.
    const { competencies } = await AddonCompetency.getCourseCompetencies(courseId, undefined, undefined, true);
    // Requests run in parallel, and one rejection fails the whole prefetch. Plans may be absent
    // from an entry, hence the empty default.
    await Promise.all(
      competencies.flatMap(({ competency: { id }, coursemodules, plans = [] }): Promise<unknown>[] => [
        AddonCompetency.getCompetencyInCourse(courseId, id, undefined, undefined, true),
        AddonCompetency.getCompetencySummary(id, undefined, undefined, true),
        ...coursemodules.map((module) => CoreFilterHelper.getFilters('module', module.id, { courseId })),
        ...plans.map(({ userid }) => CoreFilterHelper.getFilters('user', userid)),
      ]),
    );
  }
}

export const AddonCompetencyCourseOptionHandler = makeSingletonProxy(AddonCompetencyCourseOptionHandlerService);
