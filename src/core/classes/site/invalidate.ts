import { CoreSites } from '@/core/services/sites';

/**
 * Makes the stored answer with this key old, so that the site is asked again.
 *
 * @param siteId The current site by default.
 */
export async function invalidate(cacheKey: string, siteId?: string): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  await site.invalidateWsCacheForKey(cacheKey);
}

/** The same for all answers whose keys start like this. */
export async function invalidateStartingWith(prefix: string, siteId?: string): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  await site.invalidateWsCacheForKeyStartingWith(prefix);
}
