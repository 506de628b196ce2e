/*
 * Decides whether a course gets a grades tab, leaving the look and the audience to subclasses. The
 * grades services are imported on demand, when a course is checked or invalidated.
 */
import type {
  CoreCourseAccessData,
  CoreCourseOptionsHandler,
  CoreCourseOptionsHandlerData,
} from '@/core/features/course/services/course-options-delegate';
import type { CoreCourseOptions } from '@/core/features/course/types';
import { CoreCourses } from '@/core/features/courses/services/courses';

/** The tab with the grades of a course: those of the user or, for people who may see them, those of everybody. */
export abstract class CoreGradesCourseTabHandler implements CoreCourseOptionsHandler {
  abstract readonly name: string;
  readonly priority = 400;
  protected abstract readonly showsEverybody: boolean;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async isEnabledForCourse(
    courseId: number,
    accessData: CoreCourseAccessData,
    navOptions?: CoreCourseOptions,
  ): Promise<boolean> {
    const [{ CoreGrades }, { CoreGradesHelper }] = await Promise.all([
      import('../services/grades'),
      import('../services/grades-helper'),
    ]);
    // The permission has to match the audience: somebody who may view all grades gets the tab with
    // `showsEverybody` set to true, others the one with false. The permission is requested only if
    // the gradebook is shown at all.
    return (
      (await CoreGradesHelper.showGradebook(courseId, accessData, navOptions)) &&
      (await CoreGrades.canViewAllGrades(courseId)) === this.showsEverybody
    );
  }

  async invalidateEnabledForCourse(courseId: number, navOptions?: CoreCourseOptions): Promise<void> {
    const { CoreGrades } = await import('../services/grades');
    await CoreGrades.invalidateCourseGradesPermissionsData(courseId);
    // Options with a value for grades, even false, make it unnecessary to refresh the user's
    // courses.
    if (navOptions?.['grades'] === undefined) await CoreCourses.invalidateUserCourses();
  }

  abstract getDisplayData(): CoreCourseOptionsHandlerData;
}
