/*
 * Lists the accounts with their sync state and stores whether syncing needs Wi-Fi. The running
 * syncs are kept by the settings helper, not here, so this page and the site preferences see the
 * same state. The connection object holds the value of the Wi-Fi switch and must be destroyed with
 * the page.
 */
import { Component, type OnDestroy, type OnInit } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import { CoreConfig } from '@/core/services/config';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreNavigator } from '@/core/services/navigator';
import { Translate } from '@/core/singletons';
import { CoreSettingsAccountsView } from '../../classes/accounts-view';
import { CoreSettingsConnection } from '../../classes/connection';
import { CoreSettingsHelper } from '../../services/settings-helper';

/** The settings for syncing, with a button for each account that syncs it at once. */
@Component({
  selector: 'page-core-app-settings-synchronization',
  templateUrl: './synchronization.html',
  standalone: false,
})
export class CoreSettingsSynchronizationPage extends CoreSettingsAccountsView implements OnInit, OnDestroy {
  sitesLoaded = false;
  readonly connection = new CoreSettingsConnection();

  private isDestroyed = false;

  async ngOnInit(): Promise<void> {
    // Both are loaded at the same time. If either rejects, sitesLoaded stays false.
    await Promise.all([this.loadAccounts(), this.connection.loadDataSaver()]);
    this.sitesLoaded = true;
  }

  override ngOnDestroy(): void {
    // The base class has its own clean-up, which this override would otherwise replace.
    super.ngOnDestroy();
    this.isDestroyed = true;
    this.connection.destroy();
  }

  syncOnlyOnWifiChanged(): void {
    void CoreConfig.set(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, this.connection.dataSaver ? 1 : 0);
  }

  isSynchronizing(siteId: string): boolean {
    return !!CoreSettingsHelper.getSiteSyncPromise(siteId);
  }

  /**
   * A second call for the same account while it syncs joins the running sync. The helper can still
   * refuse, for example when the account is logged out.
   */
  async synchronize(siteId: string): Promise<void> {
    try {
      // the button is disabled when the connection may not be used, so this doesn't check it
      await CoreSettingsHelper.synchronizeSite(false, siteId);
    } catch (error) {
      if (!this.isDestroyed) void CoreDomUtils.showErrorModalDefault(error, 'core.settings.sitesyncfailed', true);
    }
  }

  login(siteId: string): void {
    void CoreNavigator.navigateToSiteHome({ siteId, preferCurrentTab: false });
  }

  showInfo(): void {
    void CoreDomUtils.showAlert(Translate.instant('core.help'), Translate.instant('core.settings.synchronizenowhelp'));
  }
}
