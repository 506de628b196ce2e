import { CoreUser } from '@/core/features/user/services/user';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { AddonModForumPostOrder } from './thread';

const SETTING = 'AddonModForumDiscussionSort';

/** The orders that the user can choose on the site, by the site's numbers. */
const SITE_ORDERS: Record<string, AddonModForumPostOrder | undefined> = {
  1: 'flat-oldest',
  '-1': 'flat-newest',
  3: 'nested',
};

/** The order in which the user reads discussions. */
export async function getPostOrder(): Promise<AddonModForumPostOrder> {
  const chosen = await CoreUtils.ignoreErrors(CoreSites.getRequiredCurrentSite().getLocalSiteConfig<string>(SETTING));
  if (chosen) return chosen as AddonModForumPostOrder;
  const preference = await CoreUtils.ignoreErrors(CoreUser.getUserPreference('forum_displaymode'));
  return SITE_ORDERS[Number(preference ?? undefined)] ?? 'flat-oldest';
}

export async function setPostOrder(order: AddonModForumPostOrder): Promise<void> {
  await CoreSites.getRequiredCurrentSite().setLocalSiteConfig(SETTING, order);
}
