/*
 * Describes the course tab with a user's own grades and fetches their table when the course is
 * downloaded.
 */
import { Injectable } from '@angular/core';
import type { CoreCourseOptionsHandlerData } from '@/core/features/course/services/course-options-delegate';
import type { CoreCourseAnyCourse } from '@/core/features/course/types';
import { getErrorCode } from '@/core/services/utils/errors';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreGradesCourseTabHandler } from '../../classes/course-tab-handler';
import { GRADES_PAGE_NAME } from '../../constants';

/** Shows students their grades in a course. */
@Injectable({ providedIn: 'root' })
export class CoreGradesCourseOptionHandlerService extends CoreGradesCourseTabHandler {
  /**
   * The tab goes by this name elsewhere too: goToGrades selects "CoreGrades" for a student.
   */
  readonly name = 'CoreGrades';
  protected readonly showsEverybody = false;

  getDisplayData(): CoreCourseOptionsHandlerData {
    return { title: 'core.grades.grades', class: 'core-grades-course-handler', page: GRADES_PAGE_NAME };
  }

  async prefetch({ id }: CoreCourseAnyCourse): Promise<void> {
    // Loads the grades service only when a download needs it, not together with this handler.
    const { CoreGrades } = await import('../grades');
    try {
      // No user id means the site's own user. The last argument skips the cache, so that a
      // download stores a new answer.
      await CoreGrades.getCourseGradesTable(id, undefined, undefined, true);
    } catch (error) {
      // in a course with separate groups, users without a group can't see grades
      if (getErrorCode(error) !== 'notingroup') throw error;
    }
  }
}

export const CoreGradesCourseOptionHandler = makeSingletonProxy(CoreGradesCourseOptionHandlerService);
