import { Injectable } from '@angular/core';
import { makeSingletonProxy } from '@/core/singletons';

/** The front page of a site, as a tab of the home page. */
@Injectable({ providedIn: 'root' })
export class CoreSiteHomeHomeHandlerService {
  /** Whether a site has something to show there. */
  async isEnabledForSite(siteId?: string): Promise<boolean> {
    void siteId;
    return false; // the app has no page for it yet
  }
}

export const CoreSiteHomeHomeHandler = makeSingletonProxy(CoreSiteHomeHomeHandlerService);
