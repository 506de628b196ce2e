import { PARTICIPANTS_PAGE_NAME } from '@/core/features/user/constants';
import { ADDON_COMPETENCY_COMPETENCIES_PAGE } from '../constants';

/** Somebody's competencies have a path of their own: else the page of another one, when it is still open, would be taken for theirs. */
export function getCourseCompetenciesPath(courseId: number, userId?: number): string {
  return `course/${courseId}/${userId ? `${PARTICIPANTS_PAGE_NAME}/${userId}/` : ''}${ADDON_COMPETENCY_COMPETENCIES_PAGE}`;
}
