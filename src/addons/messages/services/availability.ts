// Asked at each log-in and by links, so it needs none of the services.
import type { CoreSite } from '@/core/classes/site/site';
import { CoreSites } from '@/core/services/sites';

export async function isMessagingEnabled(siteId?: string): Promise<boolean> {
  return (await CoreSites.getSite(siteId)).canUseAdvancedFeature('messaging');
}

/** Whether a site has conversations. On older ones, people write to one another only. */
export function hasGroupMessaging(site: CoreSite | undefined = CoreSites.getCurrentSite()): boolean {
  return !!site?.wsAvailable('core_message_get_conversations');
}

/** Whether the site of an account has conversations; false when the account doesn't exist. */
export async function hasGroupMessagingInSite(siteId?: string): Promise<boolean> {
  return hasOnSite(hasGroupMessaging, siteId);
}

export async function hasOnSite(isOffered: (site: CoreSite) => boolean, siteId?: string): Promise<boolean> {
  try {
    return isOffered(await CoreSites.getSite(siteId));
  } catch {
    // a site that was removed has nothing to offer
    return false;
  }
}
