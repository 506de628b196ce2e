import { CoreSites } from '@/core/services/sites';

/** Whether a site has blogs. Asked at each log-in, and therefore apart from the service. */
export async function areBlogsEnabled(siteId?: string): Promise<boolean> {
  const site = await CoreSites.getSite(siteId);
  return site.wsAvailable('core_blog_get_entries') && site.canUseAdvancedFeature('enableblogs');
}
