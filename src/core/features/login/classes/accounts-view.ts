import { Directive } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreSiteBasicInfo } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreLoginHelper } from '../services/login-helper';
import type { CoreLoginAccountsList } from '../types';

/** What the two lists of accounts share: the page shown while nobody is logged in, and the panel to switch to another account. */
@Directive()
export abstract class CoreLoginAccountsView {
  accountsList: CoreLoginAccountsList = { sameSite: [], otherSites: [], count: 0 };
  /** Whether the rows offer to delete their account. */
  showDelete = false;
  loaded = false;

  toggleDelete(): void {
    this.showDelete = !this.showDelete;
  }

  async deleteSite(event: Event, account: CoreSiteBasicInfo): Promise<void> {
    event.stopPropagation(); // the row would open the account

    const sitename = CoreTextUtils.cleanTags(account.siteName ?? '', { singleLine: true });
    try {
      await CoreDomUtils.showDeleteConfirm('core.login.confirmdeletesite', { sitename }, { header: account.fullname });
    } catch {
      return; // the account stays
    }
    try {
      await CoreLoginHelper.deleteAccountFromList(this.accountsList, account);
      this.showDelete = false;
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.login.errordeletesite', true);
    }
  }

  protected async loadAccounts(currentSiteId?: string): Promise<void> {
    this.accountsList = await CoreLoginHelper.getAccountsList(currentSiteId);
    this.loaded = true;
  }
}
