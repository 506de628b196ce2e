import { Component, type OnInit } from '@angular/core';
import { CoreNavigator } from '@/core/services/navigator';
import { CorePlatform } from '@/core/services/platform';
import { CoreSites } from '@/core/services/sites';
import { ModalController } from '@/core/singletons';
import { CoreLoginAccountsView } from '../../classes/accounts-view';
import { CoreLoginHelper } from '../../services/login-helper';

/** The panel in which somebody who is logged in changes to another account. Closes with true when it leads away from the current one. */
@Component({ selector: 'core-login-sites', templateUrl: './sites.html', standalone: false })
export class CoreLoginSitesComponent extends CoreLoginAccountsView implements OnInit {
  readonly currentSiteId = CoreSites.getRequiredCurrentSite().getId();
  readonly isIOS = CorePlatform.isIOS();

  async ngOnInit(): Promise<void> {
    await this.loadAccounts(this.currentSiteId);
  }

  async add(event: Event): Promise<void> {
    await this.close(event, true);
    await CoreLoginHelper.goToAddSite(false, true); // the page of the accounts stays below, for the way back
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
