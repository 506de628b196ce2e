/*
 * Checks an address, then hands it to the sites service while a loading indicator is on the
 * screen.
 */
import { Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { makeSingletonProxy, Translate } from '@/core/singletons';

/** Opens addresses. */
@Injectable({ providedIn: 'root' })
export class AddonModUrlHelperProvider {
  /** Opens an address in the app when it knows the page, else in the browser. */
  async open(url: string): Promise<void> {
    // Comes before the indicator, so a refused address such as "javascript:…" rejects without
    // showing one.
    if (!CoreUrlUtils.isFollowable(url)) throw new CoreError(Translate.instant('addon.mod_url.errorinvalidurl'));

    const loading = await CoreDomUtils.showModalLoading();
    try {
      await CoreSites.visitLink(url, { checkRoot: true, openBrowserRoot: true });
    } finally {
      // Runs after a failed visit too; otherwise the indicator would stay. The error still reaches
      // the caller.
      await loading.dismiss();
    }
  }
}

export const AddonModUrlHelper = makeSingletonProxy(AddonModUrlHelperProvider);
