import { Injectable } from '@angular/core';
import { NavigationCancel, NavigationCancellationCode } from '@angular/router';
import type { CoreRedirectPayload } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { type CoreNavigationParams, CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { Router } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CHANGE_PASSWORD_PATH, RECONNECT_PATH, SITE_POLICY_PATH } from '../../constants';

/** Parameters of the main menu that tell which page opens next. */
const REDIRECT_PARAMS = ['redirectPath', 'redirectOptions', 'urlToOpen'];

/** How long the user can be busy before he has to leave the page all the same, in milliseconds. */
const PATIENCE = 10_000;

/** Opens the page for whatever the site asks for, such as a new login or another password. */
@Injectable({ providedIn: 'root' })
export class CoreLoginSessionEvents {
  private readonly logger = CoreLogger.getInstance('CoreLoginHelper');
  /**
   * The parameters of pages that are being opened, by path and site. Several refused requests may open the same page at
   * the same time.
   */
  private readonly opening = new Map<string, CoreNavigationParams>();

  async sessionExpired({
    siteId,
    redirectPath,
    redirectOptions,
    urlToOpen,
  }: CoreRedirectPayload & { siteId?: string }): Promise<void> {
    // without a user name, the user can't log in again
    if (!CoreSites.getCurrentSite()?.getInfo()?.username) return;
    const isOnTheWay = !!(redirectPath || urlToOpen);
    await this.openPage(
      RECONNECT_PATH,
      siteId,
      isOnTheWay ? () => ({ redirectPath, redirectOptions, urlToOpen }) : getCurrentPlace,
      isOnTheWay,
    );
  }

  passwordChangeForced(siteId?: string): Promise<void> {
    return this.openPage(CHANGE_PASSWORD_PATH, siteId);
  }

  sitePolicyNotAgreed(siteId?: string): Promise<void> {
    return this.openPage(SITE_POLICY_PATH, siteId);
  }

  /** Whether the session of the current site has ended. If so, the user is asked to log in again. */
  isSiteLoggedOut(redirect: CoreRedirectPayload = {}): boolean {
    const site = CoreSites.getCurrentSite();
    if (!site?.isLoggedOut()) return false;

    CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, { ...redirect }, site.getId());
    return true;
  }

  /**
   * @param isOnTheWay Whether the user is going to another page. If the wanted page is open already, it gets the new
   * parameters.
   */
  private async openPage(
    path: string,
    siteId = CoreSites.getCurrentSiteId(),
    getRedirect: () => CoreRedirectPayload = () => ({}),
    isOnTheWay = false,
  ): Promise<void> {
    if (!isOnTheWay && CoreDomUtils.activeLoadingModals.length) await untilNotBusy();
    const key = path + siteId;
    const isOpening = this.opening.has(key);
    if (
      !siteId ||
      CoreSites.getCurrentSiteId() !== siteId ||
      (!isOnTheWay && (isOpening || CoreNavigator.isCurrent(path)))
    )
      return;

    this.opening.set(key, { siteId, ...getRedirect() });
    if (isOpening) return;
    try {
      await this.insistOnPage(path, siteId);
    } catch (error) {
      this.logger.error(`${path} could not be opened`, error); // the next refused request tries again
    } finally {
      this.opening.delete(key);
    }
  }

  /** Opens a page, and tries again if the user was just going to another one. */
  private async insistOnPage(path: string, siteId: string): Promise<void> {
    let params: CoreNavigationParams | undefined;
    let isSuperseded: boolean;
    const cancellations = Router.events.subscribe((event) => {
      isSuperseded ||=
        event instanceof NavigationCancel &&
        event.code === NavigationCancellationCode.SupersededByNewNavigation &&
        event.url.startsWith(path);
    });
    const isDone = (): boolean => !isSuperseded && params === this.opening.get(path + siteId);
    try {
      do {
        isSuperseded = false;
        params = this.opening.get(path + siteId);
        await CoreNavigator.navigate(path, { params, reset: true });
      } while (!isDone() && CoreSites.isCurrentSite(siteId));
    } finally {
      cancellations.unsubscribe();
    }
  }
}

/**
 * Waits for what is going on behind a loading dialog. What somebody is saving waits on the device then, and he comes back
 * to the page after its form. That one would be empty, and he would write the same again.
 */
async function untilNotBusy(): Promise<void> {
  const ends = CoreDomUtils.activeLoadingModals.map(
    (loading) => new Promise<void>((resolve) => loading.onDismiss(resolve)),
  );
  await Promise.race([Promise.all(ends), CoreUtils.wait(PATIENCE)]);
}

/**
 * The current page of the site, to which the user comes back after the login. If the app has only just started, that is
 * the page that it was going to open.
 */
function getCurrentPlace(): CoreRedirectPayload {
  const url = Router.navigated ? Router.url : location.pathname + location.search;
  const path = url.split('?', 1)[0];
  if (!CoreNavigator.getMainMenuTabFromPath(path)) return {};

  const { queryParams } = Router.parseUrl(url);
  const names = Object.keys(queryParams).filter((name) => !REDIRECT_PARAMS.includes(name));
  const params = Object.fromEntries(
    names.map((name) => [name, CoreNavigator.getRouteParam<unknown>(name, { params: queryParams })]),
  );
  return { redirectPath: path.replace('/main/', ''), redirectOptions: { params } };
}
