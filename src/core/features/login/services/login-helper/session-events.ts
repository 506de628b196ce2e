import { Injectable } from '@angular/core';
import type { CoreRedirectPayload } from '@/core/services/app';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CHANGE_PASSWORD_PATH, RECONNECT_PATH, SITE_POLICY_PATH } from '../../constants';

/** Takes the user to where the current site wants something before it goes on. */
@Injectable({ providedIn: 'root' })
export class CoreLoginSessionEvents {
  private readonly logger = CoreLogger.getInstance('CoreLoginHelper');
  /** The sites whose expired session is being handled. */
  private readonly expired = new Set<string>();

  async sessionExpired({ siteId, redirectPath, redirectOptions, urlToOpen }: CoreRedirectPayload & { siteId?: string }): Promise<void> {
    const site = CoreSites.getCurrentSite(), key = siteId ?? '';
    if (!site || (siteId && siteId !== site.getId()) || this.expired.has(key)) return;

    // without site information there is no name to log in with
    if (!site.getInfo()?.username || CoreNavigator.isCurrent(RECONNECT_PATH)) return;

    this.expired.add(key);
    try {
      await CoreNavigator.navigate(RECONNECT_PATH, { params: { siteId, redirectPath, redirectOptions, urlToOpen }, reset: true });
    } catch (error) {
      this.logger.error('The page to log in again could not be opened', error); // the next refused request tries again
    } finally {
      this.expired.delete(key);
    }
  }

  passwordChangeForced(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    return this.openPage(CHANGE_PASSWORD_PATH, siteId);
  }

  sitePolicyNotAgreed(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    return this.openPage(SITE_POLICY_PATH, siteId);
  }

  isSiteLoggedOut(redirect: CoreRedirectPayload = {}): boolean {
    const site = CoreSites.getCurrentSite();
    if (!site?.isLoggedOut()) return false;

    CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, { ...redirect }, site.getId());
    return true;
  }

  private async openPage(path: string, siteId: string): Promise<void> {
    if (!siteId || !CoreSites.getCurrentSite() || !CoreSites.isCurrentSite(siteId) || CoreNavigator.isCurrent(path)) return;
    await CoreNavigator.navigate(path, { params: { siteId }, reset: true });
  }
}
