import type { ActivatedRoute } from '@angular/router';
import { CoreCourse } from '@/core/features/course/services/course';
import type { CoreCourseModuleData } from '@/core/features/course/types';
import { CoreNavigator } from '@/core/services/navigator';
import { AddonModWorkshop } from '../services/workshop';
import type { AddonModWorkshopAccess, AddonModWorkshopWorkshop } from '../types';

/** Where a page of a workshop stands. */
export interface AddonModWorkshopPageContext {
  courseId: number;
  module: CoreCourseModuleData;
  workshop: AddonModWorkshopWorkshop;
  access: AddonModWorkshopAccess;
}

/** What the page before has handed over. After a reload only the address is left, and the rest is read again. */
export async function getPageContext(route: ActivatedRoute): Promise<AddonModWorkshopPageContext> {
  const courseId = CoreNavigator.getRequiredRouteNumberParam('courseId', { route });
  const cmId = CoreNavigator.getRequiredRouteNumberParam('cmId', { route });
  const given = <T>(name: string): T | undefined => CoreNavigator.getRouteParam<T>(name, { route });
  const [module, workshop] = await Promise.all([
    given<CoreCourseModuleData>('module') ?? CoreCourse.getModule(cmId, courseId),
    given<AddonModWorkshopWorkshop>('workshop') ?? AddonModWorkshop.getWorkshop(courseId, cmId),
  ]);
  const access =
    given<AddonModWorkshopAccess>('access') ??
    (await AddonModWorkshop.getWorkshopAccessInformation(workshop.id, { cmId }));
  return { courseId, module, workshop, access };
}
