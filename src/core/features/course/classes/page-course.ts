import type { ActivatedRoute } from '@angular/router';
import type { CoreCoursesEnrolledCourse, CoreCoursesListedCourse } from '@/core/features/courses/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreCourseHelper } from '../services/course-helper';
import type { CoreCourseAnyCourse } from '../types';

/** A course as its own pages know it. Which properties it has depends on the list from which it was opened. */
export type CoreCoursePageCourse = CoreCourseAnyCourse &
  Partial<CoreCoursesEnrolledCourse & Omit<CoreCoursesListedCourse, keyof CoreCoursesEnrolledCourse>>;

/**
 * The course for which a page was opened. When the page was opened by its address, for example after a reload, only the
 * id is known.
 */
export async function getPageCourse(route: ActivatedRoute): Promise<CoreCoursePageCourse> {
  const given = CoreNavigator.getRouteParam<CoreCoursePageCourse>('course', { route });
  if (given) return given;

  const courseId = CoreNavigator.getRouteNumberParam('courseId', { route });
  // throws an error that names the missing parameter
  if (!courseId) return CoreNavigator.getRequiredRouteParam<CoreCoursePageCourse>('course', { route });
  return (await CoreCourseHelper.getCourse(courseId, undefined, true)).course;
}
