import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreConfig } from '@/core/services/config';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';
import { CoreSettingsAppearance } from './settings-helper/appearance';
import { type CoreSiteSpaceUsage, deleteSiteStorage, getSiteSpaceUsage } from './settings-helper/site-storage';

export { CoreColorScheme } from './settings-helper/appearance';
export type { CoreSiteSpaceUsage } from './settings-helper/site-storage';

const STAGING_SITES = 'stagingSites';

/** Functions of the settings pages, and settings that other features need. */
@Injectable({ providedIn: 'root' })
export class CoreSettingsHelperProvider extends CoreSettingsAppearance {
  /** The running syncs, by site. */
  private readonly syncPromises = new Map<string, Promise<void>>();

  getSiteSpaceUsage(siteId: string): Promise<CoreSiteSpaceUsage> {
    return getSiteSpaceUsage(siteId);
  }

  /**
   * Deletes the stored data of a site. Work that wasn't sent yet is kept. Rejects with a `CoreCanceledError` when the
   * user cancels.
   */
  deleteSiteStorage(siteName: string, siteId: string): Promise<CoreSiteSpaceUsage> {
    return deleteSiteStorage(siteName, siteId);
  }

  /**
   * Sends everything that waits, and makes all stored data old. If the site is being synced already, waits for that
   * sync.
   *
   * @param syncOnlyOnWifi Whether to reject when there is no Wi-Fi.
   */
  synchronizeSite(syncOnlyOnWifi: boolean, siteId: string): Promise<void> {
    const running = this.syncPromises.get(siteId);
    if (running) return running;

    const sync = this.syncSite(syncOnlyOnWifi, siteId).finally(() => this.syncPromises.delete(siteId));
    this.syncPromises.set(siteId, sync);
    return sync;
  }

  /** The running sync of a site, if there is one. */
  getSiteSyncPromise(siteId: string): Promise<void> | undefined {
    return this.syncPromises.get(siteId);
  }

  /** Whether the configured sites for testing are shown. */
  async hasEnabledStagingSites(): Promise<boolean> {
    return !!(await CoreConfig.get<number>(STAGING_SITES, 0));
  }

  async setEnabledStagingSites(enabled: boolean): Promise<void> {
    const reloads = !CoreSites.isLoggedIn();
    if (reloads) await CoreDomUtils.showConfirm('Are you sure that you want to enable/disable staging sites?');

    await CoreConfig.set(STAGING_SITES, enabled ? 1 : 0);
    if (!reloads) return;
    await CoreNavigator.navigate('/');
    window.location.reload();
  }

  private async syncSite(syncOnlyOnWifi: boolean, siteId: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const hasSyncHandlers = CoreCronDelegate.hasManualSyncHandlers();
    if (site.isLoggedOut()) throw refusal('core.settings.cannotsyncloggedout');
    if (hasSyncHandlers && !CoreNetwork.isOnline()) throw refusal('core.settings.cannotsyncoffline');
    if (hasSyncHandlers && syncOnlyOnWifi && CoreNetwork.isNetworkAccessLimited())
      throw refusal('core.settings.cannotsyncwithoutwifi');

    try {
      await CoreUtils.allPromises([
        // if this fails, files are still checked when they are opened
        CoreUtils.ignoreErrors(CoreFilepool.invalidateAllFiles(siteId)),
        site.invalidateWsCache(),
        CoreSites.updateSiteInfo(siteId),
        CoreCronDelegate.forceSyncExecution(siteId),
      ]);
    } catch (error) {
      throw CoreTextUtils.addTitleToError(error, Translate.instant('core.settings.sitesyncfailed'));
    }
  }
}

export const CoreSettingsHelper = makeSingletonProxy(CoreSettingsHelperProvider);

function refusal(reason: string): CoreError {
  return new CoreError(Translate.instant(reason));
}
