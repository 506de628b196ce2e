import { Injectable } from '@angular/core';
import type { CoreRedirectPayload } from '@/core/services/app';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { Router } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CHANGE_PASSWORD_PATH, RECONNECT_PATH, SITE_POLICY_PATH } from '../../constants';

/** With these the main menu was told where to go on. */
const REDIRECT_PARAMS = ['redirectPath', 'redirectOptions', 'urlToOpen'];

/** Takes the user to where the current site wants something before it goes on. */
@Injectable({ providedIn: 'root' })
export class CoreLoginSessionEvents {
  private readonly logger = CoreLogger.getInstance('CoreLoginHelper');
  /** The pages that are being opened, by path and site. Several refused requests may ask for the same at once. */
  private readonly opening = new Set<string>();

  async sessionExpired({ siteId, redirectPath, redirectOptions, urlToOpen }: CoreRedirectPayload & { siteId?: string }): Promise<void> {
    // without site information there is no name to log in with
    if (!CoreSites.getCurrentSite()?.getInfo()?.username) return;
    const redirect = redirectPath || urlToOpen ? { redirectPath, redirectOptions, urlToOpen } : getCurrentPlace();
    await this.openPage(RECONNECT_PATH, siteId, redirect);
  }

  passwordChangeForced(siteId?: string): Promise<void> {
    return this.openPage(CHANGE_PASSWORD_PATH, siteId);
  }

  sitePolicyNotAgreed(siteId?: string): Promise<void> {
    return this.openPage(SITE_POLICY_PATH, siteId);
  }

  isSiteLoggedOut(redirect: CoreRedirectPayload = {}): boolean {
    const site = CoreSites.getCurrentSite();
    if (!site?.isLoggedOut()) return false;

    CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, { ...redirect }, site.getId());
    return true;
  }

  private async openPage(path: string, siteId = CoreSites.getCurrentSiteId(), params: CoreRedirectPayload = {}): Promise<void> {
    const key = path + siteId;
    if (!siteId || CoreSites.getCurrentSiteId() !== siteId || CoreNavigator.isCurrent(path) || this.opening.has(key)) return;

    this.opening.add(key);
    try {
      await CoreNavigator.navigate(path, { params: { siteId, ...params }, reset: true });
    } catch (error) {
      this.logger.error(`${path} could not be opened`, error); // the next refused request tries again
    } finally {
      this.opening.delete(key);
    }
  }
}

/** The page of the site that the user is on, to come back to. The app may have been opened there, and not have gone anywhere yet. */
function getCurrentPlace(): CoreRedirectPayload {
  const url = Router.navigated ? Router.url : location.pathname + location.search, path = url.split('?', 1)[0];
  if (!CoreNavigator.getMainMenuTabFromPath(path)) return {};

  const { queryParams } = Router.parseUrl(url), names = Object.keys(queryParams).filter((name) => !REDIRECT_PARAMS.includes(name));
  const params = Object.fromEntries(names.map((name) => [name, CoreNavigator.getRouteParam<unknown>(name, { params: queryParams })]));
  return { redirectPath: path.replace('/main/', ''), redirectOptions: { params } };
}
