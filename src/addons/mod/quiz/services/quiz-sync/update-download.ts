import { CoreConstants } from '@/core/constants';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseModulePrefetchDelegate } from '@/core/features/course/services/course-module-prefetch-delegate';
import type { CoreQuestionRecord } from '@/core/features/question/types';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { AddonModQuizAttemptWSData, AddonModQuizQuizWSData } from '../../types';
import { AddonModQuizPrefetchHandler } from '../handlers/prefetch';
import { getAttemptDataCacheKey } from '../quiz/cache-keys';
import { getPagesFromLayoutAndQuestions } from '../quiz/pages';

const FILES_UPDATES = /^.*files$/;

/** Deletes the stored pages with some questions, by slot, as they don't have the answers that were sent since. */
export async function forgetPages(
  { id, layout }: AddonModQuizAttemptWSData,
  questions: Record<number, unknown>,
  siteId: string,
): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  await Promise.all(
    getPagesFromLayoutAndQuestions(layout, questions).map((page) =>
      site.deleteFromCache('', {}, { cacheKey: getAttemptDataCacheKey(id, page) }, true),
    ),
  );
}

/**
 * Downloads a quiz again after answers were sent: its stored pages don't have them, and are deleted at once. Where a
 * download is not possible, it counts as outdated.
 *
 * @param questions Those on the pages.
 */
export async function updateDownload(
  quiz: AddonModQuizQuizWSData,
  attempt: AddonModQuizAttemptWSData | undefined,
  questions: CoreQuestionRecord[],
  siteId: string,
): Promise<void> {
  if (attempt) await forgetPages(attempt, CoreUtils.arrayToObject(questions, 'slot'), siteId);
  const { id: cmId } = await CoreCourse.getModuleBasicInfoByInstance(quiz.id, 'quiz', { siteId });
  const isDownloaded = await downloadAgain(quiz, cmId, siteId).catch(() => false);
  await AddonModQuizPrefetchHandler.setStatusAfterPrefetch(quiz, {
    cmId,
    siteId,
    readingStrategy: isDownloaded ? CoreSitesReadingStrategy.PREFER_CACHE : undefined,
    statusOfUnfinished: isDownloaded ? CoreConstants.DOWNLOADED : CoreConstants.OUTDATED,
  });
}

async function downloadAgain(quiz: AddonModQuizQuizWSData, cmId: number, siteId: string): Promise<boolean> {
  if (siteId !== CoreSites.getCurrentSiteId()) return false; // only the current account can download

  const module = await CoreCourse.getModule(cmId, quiz.course, undefined, true, false, siteId);
  const { updates = [] } =
    (await CoreCourseModulePrefetchDelegate.getModuleUpdates(module, quiz.course, true, siteId)) ?? {};
  // changed files don't come from the user's own answers but from a teacher, so the user decides about the download
  if (!updates.length || updates.some(({ name }) => FILES_UPDATES.test(name))) return false;

  await AddonModQuizPrefetchHandler.download(module, quiz.course, undefined, false, false);
  return true;
}
