import type { CoreCoursePageCourse } from './page-course';
import { CoreCourseCompletionState } from '../constants';
import { CoreCourse } from '../services/course';
import type { CoreCourseModuleCompletionData, CoreCourseSection } from '../types';

/** How much of a course the user has completed, in per cent. Undefined when it isn't to be shown. */
export function getShownProgress({ progress, completionusertracked }: CoreCoursePageCourse): number | undefined {
  return typeof progress === 'number' && progress >= 0 && completionusertracked !== false ? progress : undefined;
}

/**
 * The progress after the user has marked an activity as done or not done. Undefined when that doesn't change it, or
 * when only the site can compute it.
 */
export function getNewProgress(
  { id, progress }: Pick<CoreCoursePageCourse, 'id' | 'progress'>,
  { courseId, valueused, state }: CoreCourseModuleCompletionData,
  sections: CoreCourseSection[],
): number | undefined {
  if (courseId !== id || valueused !== false || typeof progress !== 'number') return undefined;

  const tracked = CoreCourse.getSectionsModules(sections).filter(({ completion = 0 }) => completion > 0).length;
  const step = 100 / (tracked || 1);
  return state === CoreCourseCompletionState.COMPLETION_COMPLETE
    ? Math.min(100, progress + step)
    : Math.max(0, progress - step);
}
