import type { CoreCoursesCourseListItemLayout } from '@/core/features/courses/components/course-list-item/course-list-item';
import { CoreUtils } from '@/core/services/utils';

export type AddonBlockMyOverviewLayout = Extract<CoreCoursesCourseListItemLayout, 'card' | 'list'>;

const LAYOUTS: AddonBlockMyOverviewLayout[] = ['card', 'list'];

/**
 * @param setting The layouts that the site offers, separated by commas. "summary" is a list with more text, for which
 * the app has no room.
 */
export function getLayouts(setting?: string): AddonBlockMyOverviewLayout[] {
  if (setting === undefined) return LAYOUTS;
  const wanted = setting
    .split(',')
    .filter(Boolean)
    .map((name) => (name === 'summary' ? 'list' : name) as AddonBlockMyOverviewLayout);
  return wanted.length ? CoreUtils.uniqueArray(wanted) : ['list'];
}
