import { CoreSites } from '@/core/services/sites';

/**
 * Makes the stored answer with this key old, so that the site is asked again.
 *
 * @param siteId The current site by default.
 */
export async function invalidate(cacheKey: string, siteId?: string): Promise<void> {
  await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(cacheKey);
}
