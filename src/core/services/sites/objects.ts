/*
 * Turns the stored rows of accounts into site objects and hands them out by id or by address. A
 * lookup by id tries the current site, then the map, and reads the database last. Rows that are
 * loaded for sharing go through `addSiteFromSiteListEntry`, which prepares the site's database
 * before it puts the object in the map. Searches by address use the same path, so they return the
 * objects that the rest of the app already holds.
 */
import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import { CoreSilentError } from '@/core/classes/errors/silent-error';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteConfig, CoreSiteInfo, CoreSitePublicConfig } from '@/core/classes/site/types';
import { CoreContentLinksHelper } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreText } from '@/core/singletons/text';
import { CoreUrl } from '@/core/singletons/url';
import { CoreSitesAccounts } from './accounts';
import { CoreSitesFactory } from './factory';
import { CoreSitesReadingStrategy } from './reading-strategy';
import type { CoreSiteDBRecord } from './schema';
import type { CoreSitesVisitLinkOptions } from './types';

/** The site objects. There is one for each account, which everybody shares. One of them is the current site. */
@Injectable({ providedIn: 'root' })
export class CoreSitesObjects {
  currentSite?: CoreSite;
  /** The objects are kept after a logout, until the account is deleted. */
  readonly sites = new Map<string, CoreSite>();

  private readonly accounts = inject(CoreSitesAccounts);
  private readonly logger = CoreLogger.getInstance('CoreSitesProvider');

  getRequiredCurrentSite(): CoreSite {
    if (!this.currentSite) throw new CoreError("You aren't authenticated in any site.");
    return this.currentSite;
  }

  /**
   * A current site isn't enough, as its token can be empty.
   */
  isLoggedIn(): boolean {
    return !!this.currentSite?.token;
  }

  /**
   * Without an argument, tells whether there is a current site at all. An empty id counts as no
   * argument, so callers that may have one must check it first.
   */
  isCurrentSite(site?: string | CoreSite): boolean {
    if (!site || !this.currentSite) return !!this.currentSite;
    return this.currentSite.id === (typeof site === 'string' ? site : site.id);
  }

  async getSite(siteId?: string): Promise<CoreSite> {
    if (!siteId) {
      // silent, as this usually comes from a page that was left by logging out
      if (!this.currentSite) throw new CoreSilentError('No current site found.');
      return this.currentSite;
    }
    // Compared by id before the map is used, so the current site is found even if the map has no
    // entry for it.
    if (this.currentSite?.id === siteId) return this.currentSite;

    return this.sites.get(siteId) ?? this.loadSite(siteId);
  }

  async addSiteFromSiteListEntry(row: CoreSiteDBRecord): Promise<CoreSite> {
    const existing = this.sites.get(row.id);
    if (existing) return existing;

    const site = this.makeSiteFromSiteListEntry(row);
    // Done before the object enters the map, so that nobody gets one from there whose database
    // isn't ready. If it fails, no entry is left and the next call tries again.
    await CoreSites.migrateSiteSchemas(site);

    // Another call may have created an object meanwhile. There must only be one, as a new token would not reach the
    // other.
    const current = this.sites.get(row.id) ?? site;
    // Nothing is awaited between the second lookup and this line, so no other call can add an
    // object in between.
    this.sites.set(row.id, current);
    return current;
  }

  makeSiteFromSiteListEntry({
    id,
    siteUrl,
    token,
    info,
    privateToken,
    config,
    loggedOut,
    oauthId,
  }: CoreSiteDBRecord): CoreSite {
    // Null and empty texts become undefined instead of being parsed.
    const parse = <T>(text?: string | null): T | undefined => (text ? CoreTextUtils.parseJSON<T>(text) : undefined);
    const site = CoreSitesFactory.makeSite(
      id,
      siteUrl,
      token,
      parse<CoreSiteInfo>(info),
      privateToken,
      parse<CoreSiteConfig>(config),
      loggedOut === 1,
    );
    site.setOAuthId(oauthId ?? undefined);
    return site;
  }

  /**
   * Makes a new object from the table at each call and doesn't put it in the map. Changes to it
   * don't reach the shared object.
   */
  async getSiteFromDB(siteId: string): Promise<CoreSite> {
    const row = await this.accounts.table.getOneByPrimaryKey({ id: siteId }).catch(() => {
      throw new CoreError('SiteId not found');
    });
    return this.makeSiteFromSiteListEntry(row);
  }

  async getSiteByUrl(siteUrl: string): Promise<CoreSite> {
    const row = await this.accounts.table.getOne({ siteUrl });
    return this.addSiteFromSiteListEntry(await this.accounts.loadSiteTokens(row));
  }

  async getPublicSiteConfigByUrl(siteUrl: string): Promise<CoreSitePublicConfig> {
    const site = await this.getSiteByUrl(siteUrl);
    return site.getPublicConfig({ readingStrategy: CoreSitesReadingStrategy.ONLY_CACHE });
  }

  async getSitesInstances(): Promise<CoreSite[]> {
    // One account that can't be loaded makes the whole call fail.
    return Promise.all((await this.accounts.getSitesIds()).map((id) => this.getSite(id)));
  }

  async getSiteIdsFromUrl(url: string, preferCurrent?: boolean, username?: string): Promise<string[]> {
    // Without a username, the accounts of different users on the same site all match. With one, an
    // account whose information is missing doesn't match.
    const isOf = (site: CoreSite): boolean =>
      site.containsUrl(url) &&
      !CoreUrl.isOfInnerSite(site.getURL(), url) &&
      (!username || site.getInfo()?.username === username);
    const current = this.currentSite;

    if (preferCurrent && current && isOf(current)) return [current.getId()];
    // Other addresses can't be matched with the stored sites. An absolute one belongs to none,
    // while a relative one such as `course/view.php` is taken as part of the current site.
    if (!/^https?:\/\//i.test(url)) return CoreUrlUtils.isAbsoluteURL(url) || !current ? [] : [current.getId()];

    try {
      const rows = await this.accounts.table.getMany();
      const sites = await Promise.all(
        rows.map(async (row) => this.addSiteFromSiteListEntry(await this.accounts.loadSiteTokens(row))),
      );
      return sites.filter(isOf).map((site) => site.getId());
    } catch (error) {
      // A single account that can't be prepared ends the search for all, and the caller sees the
      // same empty list as when nothing matches.
      this.logger.error(`Error looking for the sites of ${url}`, error);
      return [];
    }
  }

  /**
   * `siteIds` can be filled while `site` is missing: the address then lies within a site but isn't
   * its root. Just the first account found is compared.
   */
  async isStoredRootURL(url: string, username?: string): Promise<{ siteIds: string[]; site?: CoreSite }> {
    const siteIds = await this.getSiteIdsFromUrl(url, true, username);
    if (!siteIds.length) return { siteIds };

    const site = await this.getSite(siteIds[0]);
    const comparable = (address: string): string =>
      CoreText.removeEndingSlash(CoreUrlUtils.removeProtocolAndWWW(address));
    return comparable(site.getURL()) === comparable(url) ? { siteIds, site } : { siteIds };
  }

  async visitLink(
    url: string,
    { siteId, username, checkRoot, openBrowserRoot }: CoreSitesVisitLinkOptions = {},
  ): Promise<void> {
    // Only links that no handler in the app has taken go on to the browser.
    if (await CoreContentLinksHelper.handleLink(url, username, checkRoot, openBrowserRoot)) return;

    // With neither an id nor a current site, nothing is opened.
    const site = siteId ? await this.getSite(siteId) : this.currentSite;
    await site?.openInBrowserWithAutoLogin(url);
  }

  private async loadSite(siteId: string): Promise<CoreSite> {
    let row: CoreSiteDBRecord;
    try {
      row = await this.accounts.loadSiteTokens(await this.accounts.table.getOneByPrimaryKey({ id: siteId }));
    } catch {
      throw new CoreError('SiteId not found.');
    }

    // Kept apart from the reading of the row, so that a failed preparation of the database isn't
    // reported as an unknown account.
    try {
      return await this.addSiteFromSiteListEntry(row);
    } catch (error) {
      this.logger.error(`Error preparing the database of site ${siteId}`, error);
      throw new CoreError('Site database installation or update failed.');
    }
  }
}
