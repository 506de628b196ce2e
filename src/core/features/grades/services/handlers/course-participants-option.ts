/*
 * Describes the course tab that leads to the grades of all participants; it holds only settings,
 * and the logic it shares with the student's tab is in the base class.
 */
import { Injectable } from '@angular/core';
import type { CoreCourseOptionsHandlerData } from '@/core/features/course/services/course-options-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreGradesCourseTabHandler } from '../../classes/course-tab-handler';
import { GRADES_PARTICIPANTS_PAGE_NAME } from '../../constants';

/** Shows teachers the grades of their students. */
@Injectable({ providedIn: 'root' })
export class CoreGradesCourseParticipantsOptionHandlerService extends CoreGradesCourseTabHandler {
  readonly name = 'CoreGradesParticipants';
  /**
   * The student's tab has false here. In the same course a teacher gets this tab and a student the
   * other, never both.
   */
  protected readonly showsEverybody = true;

  getDisplayData(): CoreCourseOptionsHandlerData {
    return {
      title: 'core.grades.grades',
      class: 'core-grades-course-participants-handler',
      page: GRADES_PARTICIPANTS_PAGE_NAME,
    };
  }
}

export const CoreGradesCourseParticipantsOptionHandler = makeSingletonProxy(
  CoreGradesCourseParticipantsOptionHandlerService,
);
