/**
 * Builds the keys under which answers about databases are stored, so that reads and invalidation
 * agree on them. All begin with the same prefix, and the longer ones extend the shorter, which
 * lets a whole group be matched by its beginning.
 */
const PREFIX = 'qzaModData:';

export const getDatabaseDataCacheKey = (courseId: number): string => `${PREFIX}data:${courseId}`;

export const getDatabaseDataPrefixCacheKey = (dataId: number): string => PREFIX + dataId;

export const getDatabaseAccessInformationDataPrefixCacheKey = (dataId: number): string =>
  `${getDatabaseDataPrefixCacheKey(dataId)}:access:`;

export const getDatabaseAccessInformationDataCacheKey = (dataId: number, groupId = 0): string =>
  getDatabaseAccessInformationDataPrefixCacheKey(dataId) + groupId;

export const getEntriesPrefixCacheKey = (dataId: number): string => `${getDatabaseDataPrefixCacheKey(dataId)}:entries:`;

/**
 * Without a group the key ends in 0, as in `qzaModData:7:entries:0` for database 7.
 */
export const getEntriesCacheKey = (dataId: number, groupId = 0): string => getEntriesPrefixCacheKey(dataId) + groupId;

export const getEntryCacheKey = (dataId: number, entryId: number): string =>
  `${getDatabaseDataPrefixCacheKey(dataId)}:entry:${entryId}`;

export const getFieldsCacheKey = (dataId: number): string => `${getDatabaseDataPrefixCacheKey(dataId)}:fields`;
