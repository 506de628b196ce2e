/**
 * Builds the keys under which answers about wikis are stored, so that reading, invalidating and
 * updating an answer name the same entry.
 */
const PREFIX = 'qzaModWiki:';

export const getWikiDataCacheKey = (courseId: number): string => `${PREFIX}wiki:${courseId}`;

export const getSubwikisCacheKey = (wikiId: number): string => `${PREFIX}subwikis:${wikiId}`;

export const getSubwikiPagesCacheKeyPrefix = (wikiId: number): string => `${PREFIX}subwikipages:${wikiId}`;

/**
 * Wiki 9 without group or user gives a key ending in `subwikipages:9:-1:0`, because callers put in
 * the ids as they are sent.
 */
export const getSubwikiPagesCacheKey = (wikiId: number, groupId: number, userId: number): string =>
  `${getSubwikiPagesCacheKeyPrefix(wikiId)}:${groupId}:${userId}`;

export const getSubwikiFilesCacheKeyPrefix = (wikiId: number): string => `${PREFIX}subwikifiles:${wikiId}`;

export const getSubwikiFilesCacheKey = (wikiId: number, groupId: number, userId: number): string =>
  `${getSubwikiFilesCacheKeyPrefix(wikiId)}:${groupId}:${userId}`;

export const getPageContentsCacheKey = (pageId: number): string => `${PREFIX}page:${pageId}`;
