import { inject, Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';
import {
  ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT,
  ADDON_MOD_QUIZ_COMPONENT,
  ADDON_MOD_QUIZ_SHOW_TIME_BEFORE_DEADLINE,
  AddonModQuizAttemptStates,
  AddonModQuizGradeMethods,
  AddonModQuizMarksDisplay,
} from '../constants';
import type { AddonModQuizQuizWSData } from '../types';
import { AddonModQuizOffline } from './quiz-offline';
import * as cacheKeys from './quiz/cache-keys';
import * as grades from './quiz/grades';
import { AddonModQuizInvalidation } from './quiz/invalidation';
import * as pages from './quiz/pages';
import { AddonModQuizReads } from './quiz/reads';
import * as states from './quiz/states';
import * as support from './quiz/support';
import { AddonModQuizWrites } from './quiz/writes';

/**
 * Quizzes and the attempts at them: what the site knows, what it is told, and the rules about states, grades and pages.
 * The parts in `quiz/` do the work.
 */
@Injectable({ providedIn: 'root' })
export class AddonModQuizProvider {
  static readonly COMPONENT = ADDON_MOD_QUIZ_COMPONENT;
  static readonly ATTEMPT_FINISHED_EVENT = ADDON_MOD_QUIZ_ATTEMPT_FINISHED_EVENT;
  static readonly QUIZ_SHOW_TIME_BEFORE_DEADLINE = ADDON_MOD_QUIZ_SHOW_TIME_BEFORE_DEADLINE;
  static readonly GRADEHIGHEST = AddonModQuizGradeMethods.HIGHEST_GRADE;
  static readonly GRADEAVERAGE = AddonModQuizGradeMethods.AVERAGE_GRADE;
  static readonly ATTEMPTFIRST = AddonModQuizGradeMethods.FIRST_ATTEMPT;
  static readonly ATTEMPTLAST = AddonModQuizGradeMethods.LAST_ATTEMPT;
  static readonly QUESTION_OPTIONS_MAX_ONLY = AddonModQuizMarksDisplay.MAX_ONLY;
  static readonly QUESTION_OPTIONS_MARK_AND_MAX = AddonModQuizMarksDisplay.MARK_AND_MAX;
  static readonly ATTEMPT_IN_PROGRESS = AddonModQuizAttemptStates.IN_PROGRESS;
  static readonly ATTEMPT_OVERDUE = AddonModQuizAttemptStates.OVERDUE;
  static readonly ATTEMPT_FINISHED = AddonModQuizAttemptStates.FINISHED;
  static readonly ATTEMPT_ABANDONED = AddonModQuizAttemptStates.ABANDONED;

  private readonly reads = inject(AddonModQuizReads);
  private readonly writes = inject(AddonModQuizWrites);
  private readonly invalidation = inject(AddonModQuizInvalidation);

  // What the site knows.
  readonly getQuizByField = this.reads.getQuizByField.bind(this.reads);
  readonly getQuiz = this.reads.getQuiz.bind(this.reads);
  readonly getQuizById = this.reads.getQuizById.bind(this.reads);
  readonly getQuizAccessInformation = this.reads.getQuizAccessInformation.bind(this.reads);
  readonly getAttemptAccessInformation = this.reads.getAttemptAccessInformation.bind(this.reads);
  readonly getQuizRequiredQtypes = this.reads.getQuizRequiredQtypes.bind(this.reads);
  readonly getUserAttempts = this.reads.getUserAttempts.bind(this.reads);
  readonly getUserBestGrade = this.reads.getUserBestGrade.bind(this.reads);
  readonly getCombinedReviewOptions = this.reads.getCombinedReviewOptions.bind(this.reads);
  readonly getFeedbackForGrade = this.reads.getFeedbackForGrade.bind(this.reads);
  readonly getAttemptData = this.reads.getAttemptData.bind(this.reads);
  readonly getAttemptSummary = this.reads.getAttemptSummary.bind(this.reads);
  readonly getAttemptReview = this.reads.getAttemptReview.bind(this.reads);
  readonly getAllQuestionsData = this.reads.getAllQuestionsData.bind(this.reads);
  readonly getGradeFromGradebook = this.reads.getGradeFromGradebook.bind(this.reads);

  // What the site is told.
  readonly startAttempt = this.writes.startAttempt.bind(this.writes);
  readonly keepWhile = this.writes.keepWhile.bind(this.writes);
  readonly saveAttempt = this.writes.saveAttempt.bind(this.writes);
  readonly saveAttemptOnline = this.writes.saveAttemptOnline.bind(this.writes);
  readonly processAttempt = this.writes.processAttempt.bind(this.writes);
  readonly processAttemptOnline = this.writes.processAttemptOnline.bind(this.writes);
  readonly processAttemptOffline = this.writes.processAttemptOffline.bind(this.writes);
  readonly logViewQuiz = this.writes.logViewQuiz.bind(this.writes);
  readonly logViewAttempt = this.writes.logViewAttempt.bind(this.writes);
  readonly logViewAttemptSummary = this.writes.logViewAttemptSummary.bind(this.writes);
  readonly logViewAttemptReview = this.writes.logViewAttemptReview.bind(this.writes);

  // What is to be read from the site again.
  readonly invalidateAllQuizData = this.invalidation.invalidateAllQuizData.bind(this.invalidation);
  readonly invalidateContent = this.invalidation.invalidateContent.bind(this.invalidation);
  readonly invalidateQuizData = this.invalidation.invalidateQuizData.bind(this.invalidation);
  readonly invalidateQuizAccessInformation = this.invalidation.invalidateQuizAccessInformation.bind(this.invalidation);
  readonly invalidateQuizRequiredQtypes = this.invalidation.invalidateQuizRequiredQtypes.bind(this.invalidation);
  readonly invalidateAttemptAccessInformation = this.invalidation.invalidateAttemptAccessInformation.bind(
    this.invalidation,
  );
  readonly invalidateAttemptAccessInformationForAttempt =
    this.invalidation.invalidateAttemptAccessInformationForAttempt.bind(this.invalidation);
  readonly invalidateUserAttempts = this.invalidation.invalidateUserAttempts.bind(this.invalidation);
  readonly invalidateUserAttemptsForUser = this.invalidation.invalidateUserAttemptsForUser.bind(this.invalidation);
  readonly invalidateUserBestGrade = this.invalidation.invalidateUserBestGrade.bind(this.invalidation);
  readonly invalidateUserBestGradeForUser = this.invalidation.invalidateUserBestGradeForUser.bind(this.invalidation);
  readonly invalidateCombinedReviewOptions = this.invalidation.invalidateCombinedReviewOptions.bind(this.invalidation);
  readonly invalidateCombinedReviewOptionsForUser = this.invalidation.invalidateCombinedReviewOptionsForUser.bind(
    this.invalidation,
  );
  readonly invalidateFeedback = this.invalidation.invalidateFeedback.bind(this.invalidation);
  readonly invalidateFeedbackForGrade = this.invalidation.invalidateFeedbackForGrade.bind(this.invalidation);
  readonly invalidateAttemptData = this.invalidation.invalidateAttemptData.bind(this.invalidation);
  readonly invalidateAttemptDataForPage = this.invalidation.invalidateAttemptDataForPage.bind(this.invalidation);
  readonly invalidateAttemptReview = this.invalidation.invalidateAttemptReview.bind(this.invalidation);
  readonly invalidateAttemptReviewForPage = this.invalidation.invalidateAttemptReviewForPage.bind(this.invalidation);
  readonly invalidateAttemptSummary = this.invalidation.invalidateAttemptSummary.bind(this.invalidation);
  readonly invalidateGradeFromGradebook = this.invalidation.invalidateGradeFromGradebook.bind(this.invalidation);

  // Attempts and their time.
  readonly isAttemptFinished = states.isAttemptFinished;
  readonly getLastFinishedAttemptFromList = states.getLastFinishedAttemptFromList;
  readonly getAttemptReadableStateName = states.getAttemptReadableStateName;
  readonly getAttemptReadableState = states.getAttemptReadableState;
  readonly getAttemptDueDate = states.getAttemptDueDate;
  readonly getAttemptDueDateWarning = states.getAttemptDueDateWarning;
  readonly isAttemptTimeNearlyOver = states.isAttemptTimeNearlyOver;
  readonly shouldShowTimeLeft = support.shouldShowTimeLeft;

  // Grades.
  readonly formatGrade = grades.formatGrade;
  readonly getGradeDecimals = grades.getGradeDecimals;
  readonly rescaleGrade = grades.rescaleGrade;
  readonly quizHasGrades = grades.quizHasGrades;
  readonly getQuizGradeMethod = grades.getQuizGradeMethod;

  // Pages and questions.
  readonly isNavigationSequential = pages.isNavigationSequential;
  readonly isQuizOffline = pages.isQuizOffline;
  readonly getPagesFromLayout = pages.getPagesFromLayout;
  readonly getPagesFromLayoutAndQuestions = pages.getPagesFromLayoutAndQuestions;
  readonly isQuestionBlocked = pages.isQuestionBlocked;
  readonly getUnsupportedQuestions = support.getUnsupportedQuestions;
  readonly getUnsupportedRules = support.getUnsupportedRules;
  readonly getPreventSubmitMessages = support.getPreventSubmitMessages;

  // Keys of stored answers.
  readonly getQuizDataCacheKey = cacheKeys.getQuizDataCacheKey;
  readonly getQuizAccessInformationCacheKey = cacheKeys.getQuizAccessInformationCacheKey;
  readonly getQuizRequiredQtypesCacheKey = cacheKeys.getQuizRequiredQtypesCacheKey;
  readonly getAttemptAccessInformationCacheKey = cacheKeys.getAttemptAccessInformationCacheKey;
  readonly getAttemptAccessInformationCommonCacheKey = cacheKeys.getAttemptAccessInformationCommonCacheKey;
  readonly getUserAttemptsCacheKey = cacheKeys.getUserAttemptsCacheKey;
  readonly getUserAttemptsCommonCacheKey = cacheKeys.getUserAttemptsCommonCacheKey;
  readonly getUserBestGradeCacheKey = cacheKeys.getUserBestGradeCacheKey;
  readonly getUserBestGradeCommonCacheKey = cacheKeys.getUserBestGradeCommonCacheKey;
  readonly getCombinedReviewOptionsCacheKey = cacheKeys.getCombinedReviewOptionsCacheKey;
  readonly getCombinedReviewOptionsCommonCacheKey = cacheKeys.getCombinedReviewOptionsCommonCacheKey;
  readonly getFeedbackForGradeCacheKey = cacheKeys.getFeedbackForGradeCacheKey;
  readonly getFeedbackForGradeCommonCacheKey = cacheKeys.getFeedbackForGradeCommonCacheKey;
  readonly getAttemptDataCacheKey = cacheKeys.getAttemptDataCacheKey;
  readonly getAttemptDataCommonCacheKey = cacheKeys.getAttemptDataCommonCacheKey;
  readonly getAttemptReviewCacheKey = cacheKeys.getAttemptReviewCacheKey;
  readonly getAttemptReviewCommonCacheKey = cacheKeys.getAttemptReviewCommonCacheKey;
  readonly getAttemptSummaryCacheKey = cacheKeys.getAttemptSummaryCacheKey;

  /** Whether the user has finished an attempt on this device, and the site doesn't know. */
  async isAttemptFinishedOffline(attemptId: number, siteId?: string): Promise<boolean> {
    const attempt = await AddonModQuizOffline.getAttemptById(attemptId, siteId).catch(() => undefined);
    return !!attempt?.finished;
  }

  /** Whether there are answers on this device that belong to an attempt that still goes on. */
  async isLastAttemptOfflineUnfinished(
    { id }: Pick<AddonModQuizQuizWSData, 'id'>,
    siteId?: string,
    userId?: number,
  ): Promise<boolean> {
    const attempt = (await AddonModQuizOffline.getQuizAttempts(id, siteId, userId).catch(() => [])).at(-1);
    return !!attempt && !attempt.finished;
  }
}

export const AddonModQuiz = makeSingletonProxy(AddonModQuizProvider);
