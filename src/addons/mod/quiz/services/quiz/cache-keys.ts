/**
 * Under these keys the site's answers about quizzes are stored. Those named "common" stand at the beginning of several
 * keys.
 */
const ROOT = 'qzaModQuiz:';

/**
 * Goes by course and not by quiz, because the site is asked for the quizzes of a whole course at
 * once. They share this one entry.
 */
export const getQuizDataCacheKey = (courseId: number): string => `${ROOT}quiz:${courseId}`;
export const getQuizAccessInformationCacheKey = (quizId: number): string => `${ROOT}quizAccessInformation:${quizId}`;
export const getQuizRequiredQtypesCacheKey = (quizId: number): string => `${ROOT}quizRequiredQtypes:${quizId}`;

export const getAttemptAccessInformationCommonCacheKey = (quizId: number): string =>
  `${ROOT}attemptAccessInformation:${quizId}`;
/**
 * Begins with the common key, so that invalidating by that beginning reaches it too. Attempt 0,
 * which asks about a new attempt, gets an entry of its own: quiz 7 ends in "7:0".
 */
export const getAttemptAccessInformationCacheKey = (quizId: number, attemptId: number): string =>
  `${getAttemptAccessInformationCommonCacheKey(quizId)}:${attemptId}`;

export const getUserAttemptsCommonCacheKey = (quizId: number): string => `${ROOT}userAttempts:${quizId}`;
/**
 * The user's id keeps the attempts of different users apart within one site.
 */
export const getUserAttemptsCacheKey = (quizId: number, userId: number): string =>
  `${getUserAttemptsCommonCacheKey(quizId)}:${userId}`;

export const getUserBestGradeCommonCacheKey = (quizId: number): string => `${ROOT}userBestGrade:${quizId}`;
export const getUserBestGradeCacheKey = (quizId: number, userId: number): string =>
  `${getUserBestGradeCommonCacheKey(quizId)}:${userId}`;

export const getCombinedReviewOptionsCommonCacheKey = (quizId: number): string =>
  `${ROOT}combinedReviewOptions:${quizId}`;
export const getCombinedReviewOptionsCacheKey = (quizId: number, userId: number): string =>
  `${getCombinedReviewOptionsCommonCacheKey(quizId)}:${userId}`;

export const getFeedbackForGradeCommonCacheKey = (quizId: number): string => `${ROOT}feedbackForGrade:${quizId}`;
/**
 * The grade is written as it is, so 7 and 7.5 have separate entries.
 */
export const getFeedbackForGradeCacheKey = (quizId: number, grade: number): string =>
  `${getFeedbackForGradeCommonCacheKey(quizId)}:${grade}`;

export const getAttemptDataCommonCacheKey = (attemptId: number): string => `${ROOT}attemptData:${attemptId}`;
/**
 * Pages count from 0. Deleting a stored page after answers were sent relies on this same key.
 */
export const getAttemptDataCacheKey = (attemptId: number, page: number): string =>
  `${getAttemptDataCommonCacheKey(attemptId)}:${page}`;

export const getAttemptReviewCommonCacheKey = (attemptId: number): string => `${ROOT}attemptReview:${attemptId}`;
/**
 * The page can also be the number that stands for the whole review, which is therefore stored
 * apart from single pages.
 */
export const getAttemptReviewCacheKey = (attemptId: number, page: number): string =>
  `${getAttemptReviewCommonCacheKey(attemptId)}:${page}`;

/**
 * A summary covers the whole attempt, so there is no page in its key and no common key is needed.
 */
export const getAttemptSummaryCacheKey = (attemptId: number): string => `${ROOT}attemptSummary:${attemptId}`;
