import { CoreCoursesHelper } from '@/core/features/courses/services/courses-helper';
import type { CoreCoursesEnrolledCourse } from '@/core/features/courses/types';
import { cleanTags } from '@/core/services/text-utils/html';
import { toSearchable } from '@/core/services/text-utils/texts';
import type { AddonBlockGracePeriod } from '../../../classes/grace-period';

/** Which courses to list. "custom" stands for all values of a field that the site has added to its courses. */
export type AddonBlockMyOverviewFilter =
  'all' | 'allincludinghidden' | 'custom' | 'favourite' | 'future' | 'hidden' | 'inprogress' | 'past';
export type AddonBlockMyOverviewShownFilters = Record<AddonBlockMyOverviewFilter, boolean>;

/** When the site doesn't offer the wanted filter, the first of these that it offers is used. */
const FALLBACKS = ['all', 'inprogress', 'future', 'past', 'favourite', 'allincludinghidden', 'hidden'] as const;

/**
 * @param hasCustomValues Whether there is something to choose for "custom".
 * @param isOn Whether a setting is on. Not given when the block has no settings.
 */
export function getShownFilters(
  { isfavourite, hidden }: CoreCoursesEnrolledCourse,
  hasCustomValues: boolean,
  isOn?: (setting: string) => boolean,
): AddonBlockMyOverviewShownFilters {
  const isShown = (...names: string[]): boolean => !isOn || names.some((name) => isOn(`displaygrouping${name}`));
  return {
    allincludinghidden: isShown('allincludinghidden'),
    all: isShown('all'),
    inprogress: isShown('inprogress'),
    future: isShown('future'),
    past: isShown('past'),
    custom: hasCustomValues && isShown('customfield'),
    favourite: isfavourite !== undefined && isShown('starred', 'favourites'),
    hidden: (!!isOn && isShown('allincludinghidden')) || (hidden !== undefined && isShown('hidden')),
  };
}

/** A filter that the site offers: the wanted one if possible. */
export function chooseFilter(wanted: string, shown: AddonBlockMyOverviewShownFilters): AddonBlockMyOverviewFilter {
  const isOffered = (filter: AddonBlockMyOverviewFilter): boolean => shown[filter];
  return FALLBACKS.find((filter) => filter === wanted && isOffered(filter)) ?? FALLBACKS.find(isOffered) ?? 'all';
}

export function filterCourses(
  courses: CoreCoursesEnrolledCourse[],
  filter: AddonBlockMyOverviewFilter,
  { after, before }: AddonBlockGracePeriod,
): CoreCoursesEnrolledCourse[] {
  if (filter === 'allincludinghidden') return courses;
  return courses.filter((course) => {
    if (filter === 'hidden') return course.hidden;
    if (course.hidden) return false;
    if (filter === 'favourite') return course.isfavourite;
    if (filter === 'past') return CoreCoursesHelper.isPastCourse(course, after);
    if (filter === 'future') return CoreCoursesHelper.isFutureCourse(course, after, before);
    return (
      filter !== 'inprogress' ||
      (!CoreCoursesHelper.isPastCourse(course, after) && !CoreCoursesHelper.isFutureCourse(course, after, before))
    );
  });
}

/** Keeps the courses with a text in their name. */
export function searchCourses(courses: CoreCoursesEnrolledCourse[], search: string): CoreCoursesEnrolledCourse[] {
  const text = toSearchable(search.trim());
  if (!text || !courses.length) return courses;

  // older sites don't send `displayname`
  const name = courses[0].displayname === undefined ? 'fullname' : 'displayname';
  return courses.filter((course) => toSearchable(cleanTags(course[name])).includes(text));
}
