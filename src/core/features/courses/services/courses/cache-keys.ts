/**
 * Builds the strings under which answers of the site are stored, so that reading, changing and
 * invalidating an answer agree on one key. Lists of ids go into a key in the order given.
 */
const CACHE_PREFIX = 'qzCourses:';

export const getUserCoursesCacheKey = (): string => `${CACHE_PREFIX}usercourses`;

export const getCoursesCacheKey = (ids: number[]): string => `${CACHE_PREFIX}course:${JSON.stringify(ids)}`;

export const getCoursesByFieldCacheKey = (field = '', value: string | number = ''): string =>
  `${CACHE_PREFIX}coursesbyfield:${field}:${value}`;

export const getCategoriesCacheKey = (categoryId: number, addSubcategories = false): string =>
  `${CACHE_PREFIX}categories:${categoryId}:${addSubcategories}`;

export const getRecentCoursesCacheKey = (userId: number): string => `${CACHE_PREFIX}:recentcourses:${userId}`;

/**
 * This part comes before the ids in the full key, so it can match the stored answers for all lists
 * of courses at once. The ids 8 and 3 add "8,3" to it.
 */
export const getUserAdministrationOptionsCommonCacheKey = (): string => `${CACHE_PREFIX}administrationOptions:`;

export const getUserAdministrationOptionsCacheKey = (courseIds: number[]): string =>
  getUserAdministrationOptionsCommonCacheKey() + courseIds.join(',');

export const getUserNavigationOptionsCommonCacheKey = (): string => `${CACHE_PREFIX}navigationOptions:`;

export const getUserNavigationOptionsCacheKey = (courseIds: number[]): string =>
  getUserNavigationOptionsCommonCacheKey() + courseIds.join(',');
