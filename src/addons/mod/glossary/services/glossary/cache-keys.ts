/**
 * Names the stored answers about glossaries, so that reading, invalidating and changing one of
 * them meet at the same key. Each key starts with the shared prefix and the kind of answer,
 * followed by the id it belongs to. Filters and sort orders that the app doesn't vary are written
 * out as fixed text.
 */
const PREFIX = 'qzaModGlossary:';

// All pages of a list have one key, so that they are forgotten together.

export const getCourseGlossariesCacheKey = (courseId: number): string => `${PREFIX}courseGlossaries:${courseId}`;

export const getEntriesByAuthorCacheKey = (glossaryId: number): string =>
  `${PREFIX}entriesByAuthor:${glossaryId}:ALL:LASTNAME:ASC`;

export const getEntriesByCategoryCacheKey = (glossaryId: number): string =>
  `${PREFIX}entriesByCategory:${glossaryId}:0`;

/**
 * For glossary 7 and 'UPDATE' this ends in `entriesByDate:7:UPDATE:DESC`, so the two orders are
 * stored apart.
 */
export const getEntriesByDateCacheKey = (glossaryId: number, order: string): string =>
  `${PREFIX}entriesByDate:${glossaryId}:${order}:DESC`;

export const getEntriesByLetterCacheKey = (glossaryId: number): string => `${PREFIX}entriesByLetter:${glossaryId}:ALL`;

/** Those of all lists but the results of searches. */
export const getListCacheKeys = (glossaryId: number): string[] => [
  getEntriesByAuthorCacheKey(glossaryId),
  getEntriesByCategoryCacheKey(glossaryId),
  getEntriesByDateCacheKey(glossaryId, 'CREATION'),
  getEntriesByDateCacheKey(glossaryId, 'UPDATE'),
  getEntriesByLetterCacheKey(glossaryId),
];

/**
 * The query comes last, so a colon typed in it can't be mistaken for the border of another part.
 */
export const getEntriesBySearchCacheKey = (glossaryId: number, query: string, fullSearch: boolean): string =>
  `${PREFIX}entriesBySearch:${glossaryId}:${fullSearch}:CONCEPT:ASC:${query}`;

export const getCategoriesCacheKey = (glossaryId: number): string => `${PREFIX}categories:${glossaryId}`;

export const getEntryCacheKey = (entryId: number): string => `${PREFIX}getEntry:${entryId}`;
