/*
 * Reads the same kind of record from the site and from the device's offline store, and gives both
 * as an online and an offline list. The other methods build on these pairs: they merge them into
 * page ids, or pick the latest record to find where a retake goes on. Records of the two sources
 * carry their time in different fields, which timeOf evens out for comparing. Answers of pages are
 * also fetched here, one page at a time, and joined into one index for grading.
 */
import { inject, Injectable } from '@angular/core';
import { CoreSitesReadingStrategy } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { AddonModLessonPageTypes } from '../../constants';
import type {
  AddonModLessonAttemptsOptions,
  AddonModLessonContentPageView,
  AddonModLessonLessonWSData,
  AddonModLessonPageAnswer,
  AddonModLessonPageAttempt,
  AddonModLessonPasswordOptions,
  AddonModLessonQuestionAttempt,
  AddonModLessonReadOptions,
} from '../../types';
import { AddonModLessonOffline } from '../lesson-offline';
import { AddonModLessonReads } from './reads';

/** What the user has done in a lesson: on the site, and since then on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonCombined {
  private readonly reads = inject(AddonModLessonReads);

  async getContentPagesViewed(
    lessonId: number,
    retake: number,
    options: AddonModLessonReadOptions = {},
  ): Promise<{ online: AddonModLessonContentPageView[]; offline: AddonModLessonPageAttempt[] }> {
    // Both reads run at once. If the offline store fails, its list is empty and the site's views
    // still count, but a failed read from the site rejects the whole call.
    const [online, offline] = await Promise.all([
      this.reads.getContentPagesViewedOnline(lessonId, retake, options),
      AddonModLessonOffline.getRetakeAttemptsForType(
        lessonId,
        retake,
        AddonModLessonPageTypes.STRUCTURE,
        options.siteId,
      ).catch(() => []),
    ]);
    return { online, offline };
  }

  async getContentPagesViewedIds(
    lessonId: number,
    retake: number,
    options?: AddonModLessonReadOptions,
  ): Promise<number[]> {
    const { online, offline } = await this.getContentPagesViewed(lessonId, retake, options);
    // A page seen on the site and again on the device gives one id.
    return pageIdsOf([...online, ...offline]);
  }

  async getLastContentPageViewed(
    lessonId: number,
    retake: number,
    options?: AddonModLessonReadOptions,
  ): Promise<AddonModLessonContentPageView | AddonModLessonPageAttempt | undefined> {
    try {
      const { online, offline } = await this.getContentPagesViewed(lessonId, retake, options);
      // Only a strictly later time replaces the record held so far, so on a tie the site's view
      // wins over the device's, as it comes first. With two empty lists the result stays
      // undefined.
      return [...online, ...offline].reduce<AddonModLessonContentPageView | AddonModLessonPageAttempt | undefined>(
        (latest, view) => (timeOf(view) > timeOf(latest) ? view : latest),
        undefined,
      );
    } catch {
      // without it, the user only goes on from another page
      return undefined;
    }
  }

  async getQuestionsAttempts(
    lessonId: number,
    retake: number,
    options: AddonModLessonAttemptsOptions = {},
  ): Promise<{ online: AddonModLessonQuestionAttempt[]; offline: AddonModLessonPageAttempt[] }> {
    // The site's read gets the options whole, while the offline store takes the same filters one
    // by one, so a new filter has to be handed on in both calls.
    const { correct, pageId, siteId } = options;
    const [online, offline] = await Promise.all([
      this.reads.getQuestionsAttemptsOnline(lessonId, retake, options),
      AddonModLessonOffline.getQuestionsAttempts(lessonId, retake, correct, pageId, siteId).catch(() => []),
    ]);
    return { online, offline };
  }

  async getPagesIdsWithQuestionAttempts(
    lessonId: number,
    retake: number,
    options?: AddonModLessonAttemptsOptions,
  ): Promise<number[]> {
    const { online, offline } = await this.getQuestionsAttempts(lessonId, retake, options);
    return pageIdsOf([...online, ...offline]);
  }

  /** The page at which a retake goes on that was played on the device. */
  async getLastPageSeen(
    lessonId: number,
    retake: number,
    options: AddonModLessonReadOptions = {},
  ): Promise<number | undefined> {
    const [answer, view] = await Promise.all([
      AddonModLessonOffline.getLastQuestionPageAttempt(lessonId, retake, options.siteId),
      this.getLastContentPageViewed(lessonId, retake, options),
    ]);
    // The later of the two wins, and on a tie the answer does: a view at 200 beats an answer at
    // 150, but a view at 150 doesn't. If neither exists, the result is undefined.
    const last = view && (!answer || timeOf(view) > answer.timemodified) ? view : answer;
    // it isn't known yet where an answer leads to that was being sent when the app ended
    return last && (('newpageid' in last && last.newpageid) || last.pageid);
  }

  /** The answers of a page, with their jumps and scores. Never asks the site for what is stored. */
  async getPageAnswers(
    lesson: AddonModLessonLessonWSData,
    pageId: number,
    { password, cmId, readingStrategy, siteId }: AddonModLessonPasswordOptions = {},
  ): Promise<AddonModLessonPageAnswer[]> {
    // A strategy given by the caller wins; the cache is preferred only when there is none.
    const { answers } = await this.reads.fetchPageData(lesson, pageId, {
      password,
      cmId,
      siteId,
      includeContents: true,
      readingStrategy: readingStrategy ?? CoreSitesReadingStrategy.PREFER_CACHE,
    });
    return answers;
  }

  /** The answers of several pages by id. */
  async getPagesAnswers(
    lesson: AddonModLessonLessonWSData,
    pageIds: number[],
    options?: AddonModLessonPasswordOptions,
  ): Promise<Record<number, AddonModLessonPageAnswer>> {
    // Each answer is tagged with its page, because the index made below is by answer id and
    // grading has to group the answers by page again. One page that can't be read rejects the
    // whole call.
    const answers = await Promise.all(
      pageIds.map(async (pageid) =>
        (await this.getPageAnswers(lesson, pageid, options)).map((answer) => ({ ...answer, pageid })),
      ),
    );
    return CoreUtils.arrayToObject(answers.flat(), 'id');
  }
}

/**
 * Ids are turned into numbers first, so that "9" and 9 count as one page. The comparison keeps the
 * order numeric, as a plain sort would put 10 before 9.
 */
const pageIdsOf = (records: { pageid: number }[]): number[] =>
  [...new Set(records.map(({ pageid }) => Number(pageid)))].sort((first, second) => first - second);

/** When something was done, in seconds. */
export const timeOf = (record?: { timeseen: number } | { timemodified: number }): number => {
  // Nothing counts as time 0, so a record with a later time wins against it.
  if (!record) return 0;
  return 'timeseen' in record ? record.timeseen : record.timemodified;
};
