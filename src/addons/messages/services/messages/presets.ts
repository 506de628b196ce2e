import type { CoreSiteWSPreSets } from '@/core/classes/site/types';
import { CoreSitesReadingStrategy, readingStrategyPreSets } from '@/core/services/sites/reading-strategy';

/** Only the site may answer. */
const FROM_SITE: CoreSiteWSPreSets = { getFromCache: false, emergencyCache: false };
/** Only the site may answer, and its answer isn't stored, as it is of no use later. */
export const FROM_SITE_ONCE: CoreSiteWSPreSets = { ...FROM_SITE, saveToCache: false };
/** With the texts as they were written. */
export const AS_WRITTEN = readingStrategyPreSets(CoreSitesReadingStrategy.AS_WRITTEN);
/** The site is left alone. */
export const ONLY_CACHE: CoreSiteWSPreSets = { omitExpires: true, forceOffline: true };

/** Which stored answers will do. */
export function cacheUse(forceCache?: boolean, ignoreCache?: boolean): CoreSiteWSPreSets {
  if (forceCache) return { omitExpires: true };
  return ignoreCache ? FROM_SITE : {};
}

/** How many items to ask for, so that one request also tells whether there are more. */
export const oneMore = (limit: number, otherwise = 0): number => (limit > 0 ? limit + 1 : otherwise);

/** The items of the page that was asked for with `oneMore`. Some sites send null instead of a list without entries. */
export function pageOf<T>(found: T[] | null | undefined, limit: number): { items: T[]; canLoadMore: boolean } {
  const items = found ?? [];
  return limit > 0
    ? { items: items.slice(0, limit), canLoadMore: items.length > limit }
    : { items, canLoadMore: false };
}
