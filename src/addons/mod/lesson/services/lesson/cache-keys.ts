/**
 * Under these keys the site's answers about lessons are stored. Those named "common" stand at the beginning of several
 * keys.
 */
const ROOT = 'qzaModLesson:';

/**
 * Takes the course id, while the other keys here start from a lesson id, so a lesson id passed by
 * mistake would name the entry of another course.
 */
export const getLessonDataCacheKey = (courseId: number): string => `${ROOT}lesson:${courseId}`;
export const getAccessInformationCacheKey = (lessonId: number): string => `${ROOT}accessInfo:${lessonId}`;
export const getLessonWithPasswordCacheKey = (lessonId: number): string => `${ROOT}lessonWithPswrd:${lessonId}`;
export const getPagesCacheKey = (lessonId: number): string => `${ROOT}pages:${lessonId}`;
export const getPagesPossibleJumpsCacheKey = (lessonId: number): string => `${ROOT}pagesJumps:${lessonId}`;

/**
 * Beginning of the keys of a lesson's pages, which lets them be invalidated together. For lesson 5
 * it ends in pageData:5, and page 8 adds :8.
 */
export const getPageDataCommonCacheKey = (lessonId: number): string => `${ROOT}pageData:${lessonId}`;
export const getPageDataCacheKey = (lessonId: number, pageId: number): string =>
  `${getPageDataCommonCacheKey(lessonId)}:${pageId}`;

export const getContentPagesViewedCommonCacheKey = (lessonId: number): string =>
  `${ROOT}contentPagesViewed:${lessonId}`;
export const getContentPagesViewedCacheKey = (lessonId: number, retake: number): string =>
  `${getContentPagesViewedCommonCacheKey(lessonId)}:${retake}`;

export const getQuestionsAttemptsCommonCacheKey = (lessonId: number): string => `${ROOT}questionsAttempts:${lessonId}`;
/**
 * In the key the user comes before the retake, though the parameters have them the other way
 * round: lesson 5, retake 2 and user 7 end in questionsAttempts:5:7:2.
 */
export const getQuestionsAttemptsCacheKey = (lessonId: number, retake: number, userId: number): string =>
  `${getQuestionsAttemptsCommonCacheKey(lessonId)}:${userId}:${retake}`;

export const getRetakesOverviewCommonCacheKey = (lessonId: number): string => `${ROOT}retakesOverview:${lessonId}`;
export const getRetakesOverviewCacheKey = (lessonId: number, groupId: number): string =>
  `${getRetakesOverviewCommonCacheKey(lessonId)}:${groupId}`;

export const getTimersCommonCacheKey = (lessonId: number): string => `${ROOT}timers:${lessonId}`;
export const getTimersCacheKey = (lessonId: number, userId: number): string =>
  `${getTimersCommonCacheKey(lessonId)}:${userId}`;

export const getUserRetakeLessonCacheKey = (lessonId: number): string => `${ROOT}userRetake:${lessonId}`;
/**
 * Middle level between the lesson and a single retake. As the user stands before the retake, this
 * beginning covers the retakes of one user in the lesson.
 */
export const getUserRetakeUserCacheKey = (lessonId: number, userId: number): string =>
  `${getUserRetakeLessonCacheKey(lessonId)}:${userId}`;
/**
 * Lesson 5, user 7 and retake 2 end in userRetake:5:7:2, which starts with both shorter keys, so
 * invalidating by either of them reaches this entry too.
 */
export const getUserRetakeCacheKey = (lessonId: number, userId: number, retake: number): string =>
  `${getUserRetakeUserCacheKey(lessonId, userId)}:${retake}`;
