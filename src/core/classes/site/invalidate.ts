import { CoreSites } from '@/core/services/sites';

/**
 * Has a site asked again for what is stored of an answer.
 *
 * @param siteId Default: the current one.
 */
export async function invalidate(cacheKey: string, siteId?: string): Promise<void> {
  await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(cacheKey);
}
