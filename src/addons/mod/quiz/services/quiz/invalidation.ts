/*
 * Marks stored answers about quizzes as out of date, under the same keys that the reads store them
 * with. Where a key is fully known it is invalidated exactly; where it goes on with an attempt,
 * user, grade or page, its common beginning reaches the whole group. For one user's entries the
 * site is loaded first, to fill in the user's id. The broad methods only combine the narrow ones,
 * and both leave the quiz's own record to a separate call.
 */
import { inject, Injectable } from '@angular/core';
import { invalidate, invalidateStartingWith } from '@/core/classes/site/invalidate';
import { CoreGradesHelper } from '@/core/features/grades/services/grades-helper';
import { CoreSites, CoreSitesReadingStrategy } from '@/core/services/sites';
import * as keys from './cache-keys';
import { AddonModQuizReads } from './reads';

/** Has the site asked again for what is stored of quizzes. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizInvalidation {
  /**
   * Needed to get from a course module to the ids of its quiz and latest attempt.
   */
  private readonly reads = inject(AddonModQuizReads);

  /** Everything about a quiz and one attempt, but not the quiz's own record. */
  async invalidateAllQuizData(
    quizId: number,
    courseId?: number,
    attemptId?: number,
    siteId?: string,
    userId?: number,
  ): Promise<void> {
    // These touch different entries, so they can run side by side. If one fails, the whole call
    // fails, but the others still run on. Without an attempt id, or with 0, the entries of
    // attempts are left as they are; without a course, so is the gradebook.
    await Promise.all([
      this.invalidateAttemptAccessInformation(quizId, siteId),
      this.invalidateCombinedReviewOptionsForUser(quizId, siteId, userId),
      this.invalidateFeedback(quizId, siteId),
      this.invalidateQuizAccessInformation(quizId, siteId),
      this.invalidateQuizRequiredQtypes(quizId, siteId),
      this.invalidateUserAttemptsForUser(quizId, siteId, userId),
      this.invalidateUserBestGradeForUser(quizId, siteId, userId),
      ...(attemptId
        ? [
            this.invalidateAttemptData(attemptId, siteId),
            this.invalidateAttemptReview(attemptId, siteId),
            this.invalidateAttemptSummary(attemptId, siteId),
          ]
        : []),
      ...(courseId ? [this.invalidateGradeFromGradebook(courseId, siteId, userId)] : []),
    ]);
  }

  /** Everything that a download has fetched, but not the quiz's own record. */
  async invalidateContent(cmId: number, courseId: number, siteId?: string): Promise<void> {
    // Only the quiz's id is needed from the record, and that doesn't change, so a stored one will
    // do.
    const quiz = await this.reads.getQuiz(courseId, cmId, {
      readingStrategy: CoreSitesReadingStrategy.PREFER_CACHE,
      siteId,
    });
    // This has to come before the invalidation, which needs the attempt's id. The latest attempt
    // is the last in the list, and only its pages, review and summary are invalidated. With no
    // attempts the id is undefined and that part is skipped.
    const attempts = await this.reads.getUserAttempts(quiz.id, { cmId, siteId });
    await this.invalidateAllQuizData(quiz.id, courseId, attempts.at(-1)?.id, siteId);
  }

  /**
   * Concerns each quiz of the course, as they are stored in one answer.
   */
  invalidateQuizData(courseId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getQuizDataCacheKey(courseId), siteId);
  }

  invalidateQuizAccessInformation(quizId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getQuizAccessInformationCacheKey(quizId), siteId);
  }

  invalidateQuizRequiredQtypes(quizId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getQuizRequiredQtypesCacheKey(quizId), siteId);
  }

  /**
   * Also reaches the entry for attempt 0, which tells whether a new attempt can be started.
   */
  invalidateAttemptAccessInformation(quizId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getAttemptAccessInformationCommonCacheKey(quizId), siteId);
  }

  invalidateAttemptAccessInformationForAttempt(quizId: number, attemptId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getAttemptAccessInformationCacheKey(quizId, attemptId), siteId);
  }

  /**
   * Reaches the lists of every user; the variant below is for a single one.
   */
  invalidateUserAttempts(quizId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getUserAttemptsCommonCacheKey(quizId), siteId);
  }

  /**
   * Without a user id, this means the user of the site.
   */
  invalidateUserAttemptsForUser(quizId: number, siteId?: string, userId?: number): Promise<void> {
    return invalidateForUser((id) => keys.getUserAttemptsCacheKey(quizId, id), siteId, userId);
  }

  invalidateUserBestGrade(quizId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getUserBestGradeCommonCacheKey(quizId), siteId);
  }

  invalidateUserBestGradeForUser(quizId: number, siteId?: string, userId?: number): Promise<void> {
    return invalidateForUser((id) => keys.getUserBestGradeCacheKey(quizId, id), siteId, userId);
  }

  invalidateCombinedReviewOptions(quizId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getCombinedReviewOptionsCommonCacheKey(quizId), siteId);
  }

  invalidateCombinedReviewOptionsForUser(quizId: number, siteId?: string, userId?: number): Promise<void> {
    return invalidateForUser((id) => keys.getCombinedReviewOptionsCacheKey(quizId, id), siteId, userId);
  }

  /**
   * The key ends in the grade, which isn't known here, so the feedback for each grade is
   * invalidated.
   */
  invalidateFeedback(quizId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getFeedbackForGradeCommonCacheKey(quizId), siteId);
  }

  invalidateFeedbackForGrade(quizId: number, grade: number, siteId?: string): Promise<void> {
    return invalidate(keys.getFeedbackForGradeCacheKey(quizId, grade), siteId);
  }

  /**
   * Covers the pages of the attempt, but not its summary, which has a key of its own.
   */
  invalidateAttemptData(attemptId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getAttemptDataCommonCacheKey(attemptId), siteId);
  }

  invalidateAttemptDataForPage(attemptId: number, page: number, siteId?: string): Promise<void> {
    return invalidate(keys.getAttemptDataCacheKey(attemptId, page), siteId);
  }

  /**
   * Reaches single pages as well as a review that was read as a whole.
   */
  invalidateAttemptReview(attemptId: number, siteId?: string): Promise<void> {
    return invalidateStartingWith(keys.getAttemptReviewCommonCacheKey(attemptId), siteId);
  }

  /**
   * Doesn't reach a review that was read as a whole, even though this page is in it.
   */
  invalidateAttemptReviewForPage(attemptId: number, page: number, siteId?: string): Promise<void> {
    return invalidate(keys.getAttemptReviewCacheKey(attemptId, page), siteId);
  }

  invalidateAttemptSummary(attemptId: number, siteId?: string): Promise<void> {
    return invalidate(keys.getAttemptSummaryCacheKey(attemptId), siteId);
  }

  /**
   * The helper takes the user before the site, the other way round from here.
   */
  invalidateGradeFromGradebook(courseId: number, siteId?: string, userId?: number): Promise<void> {
    return CoreGradesHelper.invalidateGradeModuleItems(courseId, userId, undefined, siteId);
  }
}

/**
 * The key can only be built once the site is there, as the site knows its user. A user id of 0
 * counts as none given. The reads choose the user in the same way, and have to, or the key built
 * here would miss their entry.
 */
async function invalidateForUser(keyFor: (userId: number) => string, siteId?: string, userId?: number): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  await site.invalidateWsCacheForKey(keyFor(userId || site.getUserId()));
}
