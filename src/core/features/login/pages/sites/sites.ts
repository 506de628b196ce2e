import { Component, type OnInit } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { type CoreSiteBasicInfo, CoreSites } from '@/core/services/sites';
import { CoreLoginAccountsView } from '../../classes/accounts-view';
import { CoreLoginHelper } from '../../services/login-helper';
import { whileLoading } from '../../services/login-helper/loading';

/**
 * Lists the accounts on this device. With the route parameter `openAddSite`, the page for adding an account opens above
 * it.
 */
@Component({
  selector: 'page-core-login-sites',
  templateUrl: './sites.html',
  styleUrl: './sites.scss',
  standalone: false,
})
export class CoreLoginSitesPage extends CoreLoginAccountsView implements OnInit {
  async ngOnInit(): Promise<void> {
    const opensAddPage = CoreNavigator.getRouteBooleanParam('openAddSite');
    if (opensAddPage) await this.add();
    await this.loadAccounts(); // also below the page for adding one, as the user can go back from there
    if (!opensAddPage && !this.accountsList.count) await this.add();
  }

  async add(): Promise<void> {
    await CoreLoginHelper.goToAddSite(false, true);
  }

  override async deleteSite(event: Event, account: CoreSiteBasicInfo): Promise<void> {
    await super.deleteSite(event, account);
    if (!this.accountsList.count) await CoreLoginHelper.goToAddSite(true, true);
  }

  async login(event: Event, siteId: string): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    try {
      await whileLoading(async () => {
        // when this answers false, the user is being asked for the password
        if (await CoreSites.loadSite(siteId)) await CoreNavigator.navigateToSiteHome();
      });
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'Error loading site.');
    }
  }

  openSettings(): void {
    void CoreNavigator.navigate('/settings');
  }
}
