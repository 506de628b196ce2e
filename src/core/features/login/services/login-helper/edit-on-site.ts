import { inject, Injectable } from '@angular/core';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CorePath } from '@/core/singletons/path';
import { CoreLoginBrowser } from './browser';

/** Opens pages of the site on which users change what the app can't. */
@Injectable({ providedIn: 'root' })
export class CoreLoginEditOnSite {
  private readonly browser = inject(CoreLoginBrowser);
  private isOpening = false;

  /** Opens a page of the current site on which the user has to change something, and waits until it is closed. */
  async openInAppForEdit(
    siteId: string,
    path: string,
    alertMessage?: string,
    invalidateCache?: boolean,
  ): Promise<void> {
    const site = CoreSites.getCurrentSite();
    const siteUrl = site?.getURL();
    if (!site || !siteUrl || siteId !== site.getId()) return;
    // each refused request calls this, but the page must only open once
    if (this.isOpening || this.browser.isWaitingForBrowser()) return;

    const message =
      alertMessage && `${Translate.instant(alertMessage)}<br>${Translate.instant('core.redirectingtosite')}`;
    this.isOpening = true;
    try {
      // if this fails, the page opens all the same
      if (invalidateCache) await CoreUtils.ignoreErrors(site.invalidateWsCache());
      await site.openInAppWithAutoLogin(CorePath.concatenatePaths(siteUrl, path), undefined, message);
    } finally {
      this.isOpening = false;
    }

    await this.browser.waitForBrowser();
    CoreEvents.trigger(CoreEvents.COMPLETE_REQUIRED_PROFILE_DATA_FINISHED, { path }, siteId);
  }
}
