import { AddonCourseCompletion } from '@/addons/coursecompletion/services/coursecompletion';
import { CoreCourseOptionsDelegate } from '@/core/features/course/services/course-options-delegate';
import { CoreCourses } from '@/core/features/courses/services/courses';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';

/**
 * Makes everything that a block shows about courses old, so that it is read again the next time.
 *
 * @param invalidateList Makes the list of courses itself old.
 */
export async function invalidateCoursesOfBlock(
  courseIds: number[],
  invalidateList: () => Promise<void>,
): Promise<void> {
  await CoreUtils.allPromises([
    invalidateList().finally(() => invalidateCompletion(courseIds)),
    CoreCourseOptionsDelegate.clearAndInvalidateCoursesOptions(courseIds.length === 1 ? courseIds[0] : undefined),
    courseIds.length > 0 && CoreCourses.invalidateCoursesByField('ids', courseIds.join(',')),
  ]);
}

/** Whether the user has completed the courses. */
async function invalidateCompletion(courseIds: number[]): Promise<void> {
  const site = CoreSites.getRequiredCurrentSite();
  await site.invalidateMultipleWsCacheForKey(
    courseIds.map((id) => AddonCourseCompletion.getCompletionCacheKey(id, site.getUserId())),
  );
}
