import { Injectable } from '@angular/core';
import { CoreConstants } from '@/core/constants';
import type { CoreFixedSite } from '@/core/environment';
import { CoreSettingsHelper } from '@/core/features/settings/services/settings-helper';
import { CoreNavigator } from '@/core/services/navigator';
import { CoreSites } from '@/core/services/sites';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreUrl } from '@/core/singletons/url';
import { SITES_PATH } from '../../constants';
import type { CoreLoginAddSiteRoute } from '../../types';

/** The sites of the app's configuration, and the pages for adding an account. */
@Injectable({ providedIn: 'root' })
export class CoreLoginFixedSites {
  /** The configured sites. Those for testing are included if the user has switched them on. */
  async getAvailableSites(): Promise<CoreFixedSite[]> {
    const { sites } = CoreConstants.CONFIG;
    if (!sites.some(({ staging }) => staging)) return sites;

    return (await CoreSettingsHelper.hasEnabledStagingSites()) ? sites : this.getPublicSites();
  }

  /** The configured sites without those for testing: the address if there is one, otherwise the list. */
  getFixedSites(): string | CoreFixedSite[] {
    const sites = this.getPublicSites();
    return sites.length === 1 ? sites[0].url : sites;
  }

  isFixedUrlSet(): boolean {
    return this.getPublicSites().length === 1;
  }

  async isSingleFixedSite(): Promise<boolean> {
    return (await this.getAvailableSites()).length === 1;
  }

  async hasSeveralFixedSites(): Promise<boolean> {
    return (await this.getAvailableSites()).length > 1;
  }

  async isSiteUrlAllowed(siteUrl: string, checkSiteFinder = true): Promise<boolean> {
    // the log-in also finds a site that calls itself "www.school.example" when only "school.example" is known
    const withoutWWW = (url: string): string => CoreUrlUtils.removeProtocolAndWWW(url);
    const isListed = (sites: { url: string }[]): boolean =>
      sites.some(({ url }) => CoreUrl.sameDomainAndPath(withoutWWW(siteUrl), withoutWWW(url)));
    const sites = await this.getAvailableSites();
    if (sites.length) return isListed(sites);

    const { multisitesdisplay, onlyallowlistedsites } = CoreConstants.CONFIG;
    if (!checkSiteFinder || multisitesdisplay !== 'sitefinder' || !onlyallowlistedsites) return true;

    // The directory of sites is searched by name, without the protocol and the top-level domain.
    return isListed(await CoreSites.findSites(siteUrl.replace(/^https?:\/\/|\.\w{2,3}\/?$/g, '')));
  }

  async getAddSiteRouteInfo(showKeyboard?: boolean): Promise<CoreLoginAddSiteRoute> {
    const sites = await this.getAvailableSites();
    return sites.length === 1
      ? { route: '/login/credentials', params: { siteUrl: sites[0].url } }
      : { route: '/login/site', params: { showKeyboard } };
  }

  /** Leaves the current account, and opens the page for adding another one. */
  async goToAddSite(setRoot = false, showKeyboard = false): Promise<void> {
    const redirect = { redirectPath: SITES_PATH, redirectOptions: { params: { openAddSite: true, showKeyboard } } };
    if (!(await CoreNavigator.leaveSite(CoreConstants.NO_SITE_ID, redirect))) return;

    const { route, params } = await this.getAddSiteRouteInfo(showKeyboard);
    await CoreNavigator.navigate(route, { params, reset: setRoot });
  }

  private getPublicSites(): CoreFixedSite[] {
    return CoreConstants.CONFIG.sites.filter(({ staging }) => !staging);
  }
}
