import type { CoreCoursePageCourse } from '../../classes/page-course';
import type { CoreCourseSectionWithStatus } from '../../types';
import type { CoreCourseFormatComponent } from './course-format';

/** A section among the contents of a course. */
export interface CoreCourseSectionToDisplay extends CoreCourseSectionWithStatus {
  /** Whether it is the current section of the course's format. */
  highlighted?: boolean;
}

/** The inputs of the components that a format can have. */
export interface CoreCourseFormatComponentData {
  coreCourseFormatComponent: CoreCourseFormatComponent;
  course?: CoreCoursePageCourse;
  sections?: CoreCourseSectionToDisplay[];
  initialSectionId?: number;
  initialSectionNumber?: number;
  /** Id of an activity to which the page scrolls. */
  moduleId?: number;
  /** The section that is shown. */
  section?: CoreCourseSectionToDisplay;
}
