/** The first part of all cache keys of this feature. */
export const CACHE_PREFIX = 'qzCourse:';

export const getSectionsCacheKey = (courseId: number): string => `${CACHE_PREFIX}sections:${courseId}`;

/**
 * Shared by two kinds of answers, so code that changes a stored one must check its shape first.
 */
export const getModuleCacheKey = (moduleId: number): string => `${CACHE_PREFIX}module:${moduleId}`;

/**
 * The extra part keeps types apart from ids: "module:modName:page" can't meet "module:211".
 */
export const getModuleByModNameCacheKey = (modName: string): string => `${CACHE_PREFIX}module:modName:${modName}`;

export const getModuleBasicInfoByInstanceCacheKey = (instanceId: number, modName: string): string =>
  `${CACHE_PREFIX}moduleByInstance:${modName}:${instanceId}`;

/**
 * Includes the user, as completion differs between users of one course.
 */
export const getActivitiesCompletionCacheKey = (courseId: number, userId: number): string =>
  `${CACHE_PREFIX}activitiescompletion:${courseId}:${userId}`;

export const getCourseBlocksCacheKey = (courseId: number): string => `${CACHE_PREFIX}courseblocks:${courseId}`;
