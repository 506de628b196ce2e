/*
 * Turns the stored accounts into a list for display: the current account, the others on its site,
 * and the rest grouped by site address. Deleting an account changes that same list object in
 * place, so its groups and count stay in step with the store.
 */
import { Injectable } from '@angular/core';
import { CorePushNotifications } from '@/core/features/pushnotifications/services/pushnotifications';
import { type CoreSiteBasicInfo, CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import type { CoreLoginAccount, CoreLoginAccountsList } from '../../types';

/** Prepares the accounts for lists. */
@Injectable({ providedIn: 'root' })
export class CoreLoginAccounts {
  async getAccountsList(currentSiteId?: string): Promise<CoreLoginAccountsList> {
    // If the accounts can't be read, the list is empty instead of failing.
    const sites = await CoreSites.getSortedSites().catch((): CoreSiteBasicInfo[] => []);
    const currentSite = currentSiteId ? sites.find(({ id }) => id === currentSiteId) : undefined;
    // The current account is left out here, so it is in no group, but `count` includes it.
    const others = await Promise.all(sites.filter((site) => site !== currentSite).map((site) => this.addBadge(site)));

    const groups = new Map<string, CoreLoginAccount[]>();
    for (const site of others) {
      groups.set(site.siteUrlWithoutProtocol, [...(groups.get(site.siteUrlWithoutProtocol) ?? []), site]);
    }
    // The same array object as in the map, which lets the filter below leave it out by identity.
    const sameSite = currentSite && groups.get(currentSite.siteUrlWithoutProtocol);
    return {
      currentSite,
      sameSite: sameSite ?? [],
      otherSites: [...groups.values()].filter((group) => group !== sameSite),
      count: sites.length,
    };
  }

  /** Deletes an account from the device and from the list. */
  async deleteAccountFromList(
    list: CoreLoginAccountsList,
    { id, siteUrlWithoutProtocol }: CoreSiteBasicInfo,
  ): Promise<void> {
    // Comes first, so that the list stays unchanged if the deletion fails.
    await CoreSites.deleteSite(id);

    // `sameSite` may be empty, so `first` can be undefined.
    const group = [list.sameSite, ...list.otherSites].find(
      ([first]) => first?.siteUrlWithoutProtocol === siteUrlWithoutProtocol,
    );
    const index = group?.findIndex((account) => account.id === id) ?? -1;
    // Reached for the current account too, as no group holds it; the list then stays as it was.
    if (!group || index < 0) return;

    group.splice(index, 1);
    list.count--;
    // An emptied `sameSite` just stays an empty array.
    if (!group.length) list.otherSites = list.otherSites.filter((other) => other !== group);
  }

  private async addBadge(site: CoreSiteBasicInfo): Promise<CoreLoginAccount> {
    // A counter that can't be read must not spoil the whole list; the badge is then 0.
    const badge = await CoreUtils.ignoreErrors(CorePushNotifications.getSiteCounter(site.id));
    return { ...site, badge: badge || 0 };
  }
}
