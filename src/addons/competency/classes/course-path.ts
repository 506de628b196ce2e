import { PARTICIPANTS_PAGE_NAME } from '@/core/features/user/constants';
import { ADDON_COMPETENCY_COMPETENCIES_PAGE } from '../constants';

/**
 * The competencies of another user have a path of their own. With one path for all, the page of one user, if it is
 * still open, would be taken for the page of the next one.
 */
export function getCourseCompetenciesPath(courseId: number, userId?: number): string {
  return `course/${courseId}/${userId ? `${PARTICIPANTS_PAGE_NAME}/${userId}/` : ''}${ADDON_COMPETENCY_COMPETENCIES_PAGE}`;
}
