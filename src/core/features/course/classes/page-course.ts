import type { ActivatedRoute } from '@angular/router';
import type { CoreCoursesEnrolledCourse, CoreCoursesListedCourse } from '@/core/features/courses/types';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreCourseHelper } from '../services/course-helper';
import type { CoreCourseAnyCourse } from '../types';

/** A course on its own pages: what is known of it depends on the list that it comes from. */
export type CoreCoursePageCourse = CoreCourseAnyCourse & Partial<
  CoreCoursesEnrolledCourse & Omit<CoreCoursesListedCourse, keyof CoreCoursesEnrolledCourse>
>;

/** The course that a page was opened for. One that was opened by its address alone, as after a reload, only tells the id. */
export async function getPageCourse(route: ActivatedRoute): Promise<CoreCoursePageCourse> {
  const given = CoreNavigator.getRouteParam<CoreCoursePageCourse>('course', { route });
  if (given) return given;

  const courseId = CoreNavigator.getRouteNumberParam('courseId', { route });
  if (!courseId) return CoreNavigator.getRequiredRouteParam<CoreCoursePageCourse>('course', { route }); // tells what is missing
  return (await CoreCourseHelper.getCourse(courseId, undefined, true)).course;
}
