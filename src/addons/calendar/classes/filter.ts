import type { CoreCoursesCategory } from '@/core/features/courses/types';
import { CoreCourses } from '@/core/features/courses/services/courses';
import type { AddonCalendarFilter } from '../types';
import type { AddonCalendarCategories } from '../services/helper/filter';

export const CALENDAR_EVENT_TYPES = ['site', 'category', 'course', 'group', 'user'] as const;

/** Lets everything pass, or everything of a course. */
export const newCalendarFilter = (courseId?: number): AddonCalendarFilter => ({
  filtered: !!courseId,
  courseId,
  categoryId: undefined,
  site: true,
  category: true,
  course: true,
  group: true,
  user: true,
});

/** All categories of courses by id. Nothing when they can't be had: events of categories then pass every filter. */
export async function loadCategories(): Promise<AddonCalendarCategories | undefined> {
  const categories: CoreCoursesCategory[] | undefined = await CoreCourses.getCategories(0, true).catch(() => undefined);
  return categories && Object.fromEntries(categories.map((category) => [category.id, category]));
}
