import { ACTION_PROGRESS_CHANGED, EVENT_MY_COURSES_UPDATED } from '@/core/features/courses/constants';
import { CoreCourses } from '@/core/features/courses/services/courses';
import type { CoreCoursesEnrolledCourse } from '@/core/features/courses/types';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { getNewProgress } from '../classes/progress';
import type { CoreCourseModuleCompletionData } from '../types';
import { CoreCourse } from './course';

/**
 * Updates the progress of a course after the user has marked an activity. Lists of courses show it at once. It is also
 * stored, as the connection may be lost before the courses are read again.
 */
export async function changeCourseProgress(completion: CoreCourseModuleCompletionData): Promise<void> {
  const { courseId } = completion;
  const site = CoreSites.getRequiredCurrentSite();
  // finds the stored answer even if the course was read with other parameters
  const stored = { omitExpires: true, getCacheUsingCacheKey: true };
  const [course, sections] = await Promise.all([
    CoreCourses.getUserCourse(courseId, true),
    CoreCourse.getSections(courseId, false, true, stored),
  ]);
  const progress = getNewProgress(course, completion, sections);
  if (progress === undefined) return;

  await site.changeInCache<CoreCoursesEnrolledCourse[]>(CoreCourses.getUserCoursesCacheKey(), (courses) => {
    const changed = courses.find(({ id }) => id === courseId);
    if (changed) changed.progress = progress;
  });
  CoreEvents.trigger(EVENT_MY_COURSES_UPDATED, { action: ACTION_PROGRESS_CHANGED, courseId, progress }, site.getId());
}

/** Asks the site for the progress of a course, after a change whose effect only the site can compute. */
export async function readCourseProgress(courseId: number): Promise<void> {
  const siteId = CoreSites.getCurrentSiteId();
  const before = await CoreCourses.getUserCourse(courseId, true);
  const courses = await CoreCourses.getUserCourses(false, siteId, CoreSitesReadingStrategy.ONLY_NETWORK);
  const progress = courses.find(({ id }) => id === courseId)?.progress;
  if (typeof progress !== 'number' || progress === before.progress) return;
  CoreEvents.trigger(EVENT_MY_COURSES_UPDATED, { action: ACTION_PROGRESS_CHANGED, courseId, progress }, siteId);
}
