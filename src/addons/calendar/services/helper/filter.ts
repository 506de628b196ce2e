/*
 * Decides which events stay in a list, first by their type and then, if a course is chosen, by
 * whether they concern that course. Where too little is known to decide on a category, the event
 * is shown.
 */
import type { CoreCoursesCategory } from '@/core/features/courses/types';
import { CoreSites } from '@/core/services/sites';
import type { AddonCalendarEventToDisplay, AddonCalendarFilter } from '../../types';

export type AddonCalendarCategories = Record<number, Pick<CoreCoursesCategory, 'id' | 'parent'> | undefined>;

/** The events that pass a filter. */
export function getFilteredEvents(
  events: AddonCalendarEventToDisplay[],
  filter?: AddonCalendarFilter,
  categories?: AddonCalendarCategories,
): AddonCalendarEventToDisplay[] {
  // Hands back the same array, not a copy.
  if (!filter?.filtered) return events;
  const courseId = Number(filter.courseId);
  const categoryId = Number(filter.categoryId) || undefined;
  // A missing course becomes NaN, which is not above 0, so then the type alone decides.
  return events.filter(
    (event) =>
      filter[event.formattedType as 'course'] &&
      (!(courseId > 0) || shouldDisplayEvent(event, categories, courseId, categoryId)),
  );
}

/** Whether an event has to do with a course, or with all courses. */
export function shouldDisplayEvent(
  event: AddonCalendarEventToDisplay,
  categories: AddonCalendarCategories | undefined,
  courseId: number,
  categoryId?: number,
): boolean {
  if (event.formattedType === 'user' || event.formattedType === 'site') return true;
  if (event.formattedType === 'category' && categories) {
    if (!event.categoryid || !categoryId || !Object.keys(categories).length) return true;
    // Climbs from the chosen category to its ancestors: with 7 below 3, an event of 3 is found in
    // the second round. A category that isn't in the record ends the climb.
    for (let id: number | undefined = categoryId; id; id = categories[id]?.parent)
      if (id === Number(event.categoryid)) return true;
    return false;
  }
  // Events without a course, and those of the site's home, are shown for every course.
  const eventCourse = event.course?.id ?? event.courseid;
  return !eventCourse || eventCourse === courseId || eventCourse === CoreSites.getCurrentSiteHomeId();
}
