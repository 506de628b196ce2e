import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreSiteWSPreSets } from './types';

/**
 * Makes the stored answer with this key old, so that the site is asked again.
 *
 * @param siteId The current site by default.
 */
export async function invalidate(cacheKey: string, siteId?: string): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  await site.invalidateWsCacheForKey(cacheKey);
}

/**
 * To be called when the site has taken a change, with what it would answer now. So the next form begins with what was
 * saved, also when the line breaks before the site can be asked again. Never rejects, as the change has arrived.
 */
export async function updateStored<T>(
  cacheKey: string,
  change: (answer: T) => T | void,
  siteId?: string,
): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  await CoreUtils.allPromisesIgnoringErrors([
    site.changeInCache(cacheKey, change),
    site.invalidateWsCacheForKey(cacheKey),
  ]);
}

/**
 * As `updateStored`, for something new, which nobody may have asked for yet. The reads find it by its key, with
 * `getCacheUsingCacheKey`.
 */
export async function storeNew<T extends object>(
  answer: T,
  preSets: CoreSiteWSPreSets & { cacheKey: string },
  siteId?: string,
): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  await CoreUtils.ignoreErrors(site.saveToCache('', { cacheKey: preSets.cacheKey }, answer, preSets));
  await updateStored<T>(preSets.cacheKey, (stored) => ({ ...stored, ...answer }), siteId);
}

/** As `updateStored`, for all answers whose keys start like this. They may be asked for meanwhile, and have the change. */
export async function updateStoredStartingWith<T>(
  prefix: string,
  change: (answer: T) => T | void,
  siteId?: string,
): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  await CoreUtils.allPromisesIgnoringErrors([
    site.changeInCache(prefix, change, true),
    site.invalidateWsCacheForKeyStartingWith(prefix),
  ]);
}

/** As `invalidate`, for all answers whose keys start like this. */
export async function invalidateStartingWith(prefix: string, siteId?: string): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  await site.invalidateWsCacheForKeyStartingWith(prefix);
}
