import { Directive } from '@angular/core';
import { CoreDomUtils } from '@/core/services/dom-utils';
import type { CoreSiteBasicInfo } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreLoginHelper } from '../services/login-helper';
import type { CoreLoginAccountsList } from '../types';
import { sendBeforeLeaving } from './send-before-leaving';

/**
 * Base of the two lists of accounts: the page that is shown when nobody is logged in, and the panel for changing the
 * account.
 */
@Directive()
export abstract class CoreLoginAccountsView {
  accountsList: CoreLoginAccountsList = { sameSite: [], otherSites: [], count: 0 };
  /** Whether each row has a button that deletes its account. */
  showDelete = false;
  loaded = false;

  toggleDelete(): void {
    this.showDelete = !this.showDelete;
  }

  async deleteSite(event: Event, account: CoreSiteBasicInfo): Promise<void> {
    // otherwise the tap would also open the account
    event.stopPropagation();

    const sitename = CoreTextUtils.cleanTags(account.siteName ?? '', { singleLine: true });
    if (!account.loggedOut) await sendBeforeLeaving(account.id);
    try {
      await CoreDomUtils.showDeleteConfirm('core.login.confirmdeletesite', { sitename }, { header: account.fullname });
    } catch {
      // the user doesn't want to delete the account
      return;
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
