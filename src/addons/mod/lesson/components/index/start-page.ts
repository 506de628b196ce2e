import { AddonModLesson } from '../../services/lesson';
import type { AddonModLessonGetAccessInformationWSResponse, AddonModLessonLessonWSData } from '../../types';

/**
 * The page with which somebody begins who has left the lesson in the middle. Nothing when the player knows best.
 *
 * @param hasOffline Whether there are answers on the device that the site doesn't know.
 * @param continueLast Whether to go on there, and not from the first page on.
 */
export async function getStartPage(
  { id, coursemodule: cmId, timelimit }: AddonModLessonLessonWSData,
  accessInfo: AddonModLessonGetAccessInformationWSResponse,
  hasOffline: boolean,
  continueLast: boolean,
): Promise<number | undefined> {
  const { firstpageid, lastpageseen, attemptscount } = accessInfo;
  if (!hasOffline && (timelimit || !AddonModLesson.leftDuringTimed(accessInfo))) return undefined;
  if (!continueLast) return firstpageid;
  return hasOffline ? AddonModLesson.getLastPageSeen(id, attemptscount, { cmId }) : lastpageseen;
}
