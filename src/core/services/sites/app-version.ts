import { Injectable } from '@angular/core';
import { CoreLoginError } from '@/core/classes/errors/login-error';
import { CoreSilentError } from '@/core/classes/errors/silent-error';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSitePublicConfig } from '@/core/classes/site/types';
import { MINIMUM_KESTRO_VERSION } from '@/core/classes/site/versions';
import { APP_DOWNLOAD_PAGE, CoreConstants } from '@/core/constants';
import { CoreApp } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreUrl } from '@/core/singletons/url';
import { CoreSitesReadingStrategy } from './reading-strategy';
import { CoreSiteVersionResult, convertVersionName } from './versions';

/** Checks whether a site can be used with this app, and with this version of it. */
@Injectable({ providedIn: 'root' })
export class CoreSitesAppVersion {
  private isAskingToUpdate = false;

  /** Throws an error that says why a site can't be used. If the id of an account is given, logs it out. */
  async treatInvalidAppVersion(result: CoreSiteVersionResult, siteId?: string): Promise<never> {
    if (siteId) await CoreSites.setSiteLoggedOut(siteId);

    const errorcode =
      {
        [CoreSiteVersionResult.KESTRO_APP as number]: 'connecttokestroapp',
        [CoreSiteVersionResult.FERNWICK_APP]: 'connecttofernwickapp',
      }[result] ?? 'invalidkestroversion';
    throw new CoreLoginError({
      message: Translate.instant(`core.login.${errorcode}`, { $a: MINIMUM_KESTRO_VERSION }),
      errorcode,
      loggedOut: true,
    });
  }

  async getPublicConfigAndCheckApplication(site: CoreSite): Promise<void> {
    try {
      await this.checkApplication(
        await site.getPublicConfig({ readingStrategy: CoreSitesReadingStrategy.ONLY_NETWORK }),
      );
    } catch {
      // When the site doesn't answer, the user can go on. When a newer app is needed, the user was told so.
    }
  }

  async checkApplication(config?: CoreSitePublicConfig): Promise<void> {
    const minimum = config?.tool_mobile_minimumversion;
    if (!minimum || !(convertVersionName(minimum) > convertVersionName(CoreConstants.CONFIG.versionname))) return;

    // not awaited, so that the caller gets the error before the user has answered
    void this.askToUpdate(config, minimum);
    throw new CoreSilentError('Current app version is lower than required version.');
  }

  /** Asks the user to install a newer version. The site can't be used before that, whatever the answer is. */
  private async askToUpdate(config: CoreSitePublicConfig, minimum: string): Promise<void> {
    if (this.isAskingToUpdate) return;

    const site = CoreSites.getCurrentSite();
    // the settings may be those of another site than the current one
    const siteId = site && isConfigOf(site, config) ? site.getId() : undefined;
    this.isAskingToUpdate = true;
    try {
      await this.showUpdateDialog(config, minimum, !!siteId);
    } finally {
      this.isAskingToUpdate = false;
    }

    if (!siteId) return;
    if (CoreSites.isCurrentSite(siteId)) await CoreSites.logout({ forceLogout: true });
    else await CoreSites.setSiteLoggedOut(siteId);
  }

  private async showUpdateDialog(config: CoreSitePublicConfig, minimum: string, isLoggedIn: boolean): Promise<void> {
    const header = Translate.instant('core.updaterequired');
    const message = Translate.instant('core.updaterequireddesc', { $a: minimum });
    const storeUrl = CoreApp.getAppStoreUrl({
      android: config.tool_mobile_androidappid,
      ios: config.tool_mobile_iosappid,
      mobile: config.tool_mobile_setuplink || APP_DOWNLOAD_PAGE,
      default: config.tool_mobile_setuplink,
    });
    if (!storeUrl) {
      const alert = await CoreDomUtils.showAlert(header, message);
      await alert.onWillDismiss();
      return;
    }

    try {
      const cancel = Translate.instant(isLoggedIn ? 'core.mainmenu.logout' : 'core.cancel');
      await CoreDomUtils.showConfirm(message, header, Translate.instant('core.download'), cancel);
      await CoreUtils.openInBrowser(storeUrl, { showBrowserWarning: false });
    } catch {
      // the user doesn't want to install the new version now
    }
  }
}

/** Settings that don't tell their site are taken for those of the current one. */
function isConfigOf(site: CoreSite, { wwwroot, httpswwwroot }: CoreSitePublicConfig): boolean {
  const roots = [wwwroot, httpswwwroot].filter((root) => !!root);
  return !roots.length || roots.some((root) => CoreUrl.sameDomainAndPath(site.getURL(), root!));
}
