import { Component, type OnInit } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { ModalController } from '@/core/singletons';
import { CoreLoginAccountsView } from '../../classes/accounts-view';
import { CoreLoginHelper } from '../../services/login-helper';

/**
 * The panel for changing to another account while somebody is logged in. Its result is true when the user leaves the
 * current account.
 */
@Component({ selector: 'core-login-sites', templateUrl: './sites.html', standalone: false })
export class CoreLoginSitesComponent extends CoreLoginAccountsView implements OnInit {
  readonly currentSiteId = CoreSites.getRequiredCurrentSite().getId();
  readonly isIOS = CorePlatform.isIOS();

  async ngOnInit(): Promise<void> {
    await this.loadAccounts(this.currentSiteId);
  }

  async add(event: Event): Promise<void> {
    await this.close(event, true);
    // the page with the accounts stays below, so that the user can go back to it
    await CoreLoginHelper.goToAddSite(false, true);
  }

  async login(event: Event, siteId: string): Promise<void> {
    await this.close(event, true);
    await CoreNavigator.navigateToSiteHome({ siteId, preferCurrentTab: false });
  }

  async close(event: Event, result = false): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    await ModalController.dismiss(result);
  }
}
