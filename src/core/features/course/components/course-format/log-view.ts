import { CoreAnalytics, CoreAnalyticsEventType } from '@/core/services/analytics';
import { CoreUtils } from '@/core/services/utils';
import type { CoreCoursePageCourse } from '../../classes/page-course';
import { CoreCourse } from '../../services/course';

/** Logs on the site that the user has viewed a section. Without a number, all sections. */
export function logSectionView(
  course: CoreCoursePageCourse,
  sectionNumber: number | undefined,
  isFirst: boolean,
): void {
  void CoreUtils.ignoreErrors(CoreCourse.logView(course.id, sectionNumber));

  // on the site, such a course opens with all its sections
  const opensWhole =
    isFirst && !course.courseformatoptions?.some(({ name, value }) => name === 'coursedisplay' && Number(value) === 0);
  const section = sectionNumber === undefined || opensWhole ? '' : `&section=${sectionNumber}`;
  void CoreAnalytics.logEvent({
    type: CoreAnalyticsEventType.VIEW_ITEM,
    ws: 'core_course_view_course',
    name: course.fullname ?? '',
    data: { id: course.id, sectionnumber: sectionNumber, category: 'course' },
    url: `/course/view.php?id=${course.id}${section}`,
  });
}
