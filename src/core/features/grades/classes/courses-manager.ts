/*
 * Reports that the list of grades was viewed, first to the site and then to analytics; loading the
 * items is left to `CoreGradesCoursesSource`.
 */
import { CoreListItemsManager } from '@/core/classes/items-management/list-items-manager';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreGrades } from '../services/grades';
import type { CoreGradesCourseGrade } from '../types';
import type { CoreGradesCoursesSource } from './courses-source';

/** The list of courses with the user's grades. */
export class CoreGradesCoursesManager extends CoreListItemsManager<CoreGradesCourseGrade, CoreGradesCoursesSource> {
  protected override async logActivity(): Promise<void> {
    // if the site can't be told, the list works all the same
    await CoreUtils.ignoreErrors(CoreGrades.logCoursesGradesView());
    // Runs after the site has answered or failed, so a failed report doesn't suppress the event.
    // The list covers several courses, so the event carries the id of the site home.
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'gradereport_overview_view_grade_report',
      name: Translate.instant('core.grades.grades'),
      data: { courseId: CoreSites.getCurrentSiteHomeId(), category: 'grades' },
      url: '/grade/report/overview/index.php',
    });
  }
}
