/*
 * Loads the course grades, has the helper add the course data, and supplies the result as list
 * items.
 */
import {
  type CoreItemsPage,
  CoreRoutedItemsManagerSource,
} from '@/core/classes/items-management/routed-items-manager-source';
import { CoreGrades } from '../services/grades';
import { CoreGradesHelper } from '../services/grades-helper';
import type { CoreGradesCourseGrade } from '../types';

/** The user's grades for whole courses. */
export class CoreGradesCoursesSource extends CoreRoutedItemsManagerSource<CoreGradesCourseGrade> {
  /**
   * Fills the `:courseId` part of the route, so course 5 has the path "5".
   */
  override getItemPath({ courseid }: CoreGradesCourseGrade): string {
    return String(courseid);
  }

  /**
   * Everything comes as one page, whatever page is requested.
   */
  protected override async loadPageItems(): Promise<CoreItemsPage<CoreGradesCourseGrade>> {
    return { items: await CoreGradesHelper.getGradesCourseData(await CoreGrades.getCoursesGrades()) };
  }
}
