import { askSite } from '@/core/classes/arrived';
import { CoreConstants } from '@/core/constants';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { AddonModLessonJumps } from '../../constants';
import type { AddonModLessonPageAttempt } from '../../types';
import { AddonModLesson } from '../lesson';

/** How long a call can take before the device gives up: on a slow line, twice the usual time. In seconds. */
const LONGEST_CALL = (2 * CoreConstants.WS_TIMEOUT) / 1000;

/**
 * Whether the site has an answer, though its own answer got lost on the way: a second time, it would count again.
 * While it was being sent, the user could do nothing else at that page.
 */
export async function hasArrived(
  {
    lessonid,
    retake,
    pageid,
    type,
    sentat,
    sentafter,
    newpageid,
  }: Pick<AddonModLessonPageAttempt, 'lessonid' | 'retake' | 'pageid' | 'type' | 'sentat' | 'sentafter'> & {
    newpageid?: number;
  },
  siteId: string,
): Promise<boolean> {
  if (!sentat || !AddonModLesson.isQuestionPage(type)) return false; // that a page was read twice does no harm
  try {
    const options = { pageId: pageid, siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
    const attempts = await AddonModLesson.getQuestionsAttemptsOnline(lessonid, retake, options);
    // The app has ended while it was sending, and the retake may have gone on on another device: what the user has
    // answered there counts.
    const latest = newpageid === AddonModLessonJumps.THIS_PAGE ? Infinity : sentat + LONGEST_CALL;
    return attempts.slice(sentafter ?? 0).some(({ timeseen }) => timeseen >= sentat && timeseen <= latest);
  } catch (error) {
    // the site can't tell which answers it has, so this one is sent again
    if (CoreUtils.isWebServiceError(error)) return false;
    throw error;
  }
}

/** The ids of the pages to which the site has an answer, once for each answer. */
export async function getAnsweredPages(lessonId: number, retake: number, siteId: string): Promise<number[]> {
  const options = { siteId, readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK };
  const attempts = await askSite(() => AddonModLesson.getQuestionsAttemptsOnline(lessonId, retake, options));
  return attempts.map(({ pageid }) => pageid);
}
