import type { CoreCoursePageCourse } from '../../classes/page-course';
import type { CoreCourseSectionWithStatus } from '../../types';
import type { CoreCourseFormatComponent } from './course-format';

/** A section among the contents of a course. */
export interface CoreCourseSectionToDisplay extends CoreCourseSectionWithStatus {
  /** Whether it is the current one of the course's format. */
  highlighted?: boolean;
}

/** What the components of formats are given. */
export interface CoreCourseFormatComponentData {
  coreCourseFormatComponent: CoreCourseFormatComponent;
  course?: CoreCoursePageCourse;
  sections?: CoreCourseSectionToDisplay[];
  initialSectionId?: number;
  initialSectionNumber?: number;
  /** An activity to scroll to. */
  moduleId?: number;
  /** The section that is being shown. */
  section?: CoreCourseSectionToDisplay;
}
