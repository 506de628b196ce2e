import { Component, type OnInit } from '@angular/core';
import type { CoreSiteBasicInfo } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreSettingsAccountsView } from '../../classes/accounts-view';
import { CoreSettingsHelper, type CoreSiteSpaceUsage } from '../../services/settings-helper';

/** Shows how much space each account uses on the device. */
@Component({ selector: 'page-core-app-settings-space-usage', templateUrl: './space-usage.html', standalone: false })
export class CoreSettingsSpaceUsagePage extends CoreSettingsAccountsView implements OnInit {
  loaded = false;
  /** The used space by account id. Missing when it can't be measured. */
  readonly usage = new Map<string, CoreSiteSpaceUsage>();

  /** In bytes. */
  get totalSpaceUsage(): number {
    return [...this.usage.values()].reduce((total, { spaceUsage }) => total + spaceUsage, 0);
  }

  ngOnInit(): void {
    void this.loadSiteData();
  }

  async refreshData(refresher: HTMLIonRefresherElement): Promise<void> {
    await this.loadSiteData();
    void refresher.complete();
  }

  /** Whether an account has data that can be deleted. Also true when that isn't known. */
  canDelete(siteId: string): boolean {
    const usage = this.usage.get(siteId);
    return !usage || usage.spaceUsage > 0 || usage.cacheEntries > 0;
  }

  async deleteSiteStorage({ id, siteName = '' }: CoreSiteBasicInfo): Promise<void> {
    try {
      this.usage.set(id, await CoreSettingsHelper.deleteSiteStorage(siteName, id));
    } catch {
      // the user has cancelled, or an error was shown already
    }
  }

  private async loadSiteData(): Promise<void> {
    await this.loadAccounts();
    const ids = this.accounts.map(({ id }) => id);
    for (const id of this.usage.keys()) if (!ids.includes(id)) this.usage.delete(id);
    await Promise.all(ids.map((id) => this.measure(id)));
    this.loaded = true;
  }

  private async measure(siteId: string): Promise<void> {
    // if one account can't be measured, the others are shown
    const usage = await CoreUtils.ignoreErrors(CoreSettingsHelper.getSiteSpaceUsage(siteId));
    if (usage) this.usage.set(siteId, usage);
    else this.usage.delete(siteId);
  }
}
