import { CoreSites } from '@/core/services/sites';

/** Whether a site gives badges. Asked at each log-in, and therefore apart from the service. */
export async function areBadgesEnabled(siteId?: string): Promise<boolean> {
  return (await CoreSites.getSite(siteId)).canUseAdvancedFeature('enablebadges');
}
