/*
 * Holds the accounts for the pages that extend this class, and refreshes a single entry when its
 * site is updated. Subclasses have to call the loading method themselves; until then the list is
 * empty and updates find nothing to change.
 */
import { Directive, type OnDestroy } from '@angular/core';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import type { CoreLoginAccountsList } from '@/core/features/login/types';
import { type CoreSiteBasicInfo, CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreEvents } from '@/core/singletons/events';

/** Base of the settings pages that list the accounts of this device. */
@Directive()
export abstract class CoreSettingsAccountsView implements OnDestroy {
  accountsList: CoreLoginAccountsList = { sameSite: [], otherSites: [], count: 0 };

  /**
   * Lives from construction until ngOnDestroy, which has to release it.
   */
  private readonly siteObserver = CoreEvents.on(
    CoreEvents.SITE_UPDATED,
    ({ siteId }) => void this.updateAccount(siteId),
  );

  protected get accounts(): CoreSiteBasicInfo[] {
    const { currentSite, sameSite, otherSites } = this.accountsList;
    // The array is new, but its entries are the objects of accountsList. That is why updateAccount
    // can change an entry found here and the list shows it.
    return [...(currentSite ? [currentSite] : []), ...sameSite, ...otherSites.flat()];
  }

  ngOnDestroy(): void {
    this.siteObserver.off();
  }

  protected async loadAccounts(): Promise<void> {
    // If reading fails, the previous list stays.
    this.accountsList = await CoreUtils.ignoreErrors(
      CoreLoginHelper.getAccountsList(CoreSites.getCurrentSiteId()),
      this.accountsList,
    );
  }

  private async updateAccount(siteId: string): Promise<void> {
    const account = this.accounts.find(({ id }) => id === siteId);
    if (!account) return;
    const site = await CoreSites.getSite(siteId);
    const info = site.getInfo();
    account.siteName = await site.getSiteName();
    if (info) Object.assign(account, { siteUrl: info.siteurl, fullname: info.fullname });
  }
}
