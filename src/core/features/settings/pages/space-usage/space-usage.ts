import { Component, type OnInit } from '@angular/core';
import type { CoreSiteBasicInfo } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreSettingsAccountsView } from '../../classes/accounts-view';
import { CoreSettingsHelper, type CoreSiteSpaceUsage } from '../../services/settings-helper';

/** What each account takes of the device. */
@Component({ selector: 'page-core-app-settings-space-usage', templateUrl: './space-usage.html', standalone: false })
export class CoreSettingsSpaceUsagePage extends CoreSettingsAccountsView implements OnInit {
  loaded = false;
  /** By account. Those that can't be measured are missing. */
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

  /** Whether there is something to delete, as far as is known. */
  canDelete(siteId: string): boolean {
    const usage = this.usage.get(siteId);
    return !usage || usage.spaceUsage > 0 || usage.cacheEntries > 0;
  }

  async deleteSiteStorage({ id, siteName = '' }: CoreSiteBasicInfo): Promise<void> {
    try {
      this.usage.set(id, await CoreSettingsHelper.deleteSiteStorage(siteName, id));
    } catch {
      // the user keeps it; what can't be deleted was told already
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
    const usage = await CoreUtils.ignoreErrors(CoreSettingsHelper.getSiteSpaceUsage(siteId)); // the others matter all the same
    if (usage) this.usage.set(siteId, usage);
    else this.usage.delete(siteId);
  }
}
