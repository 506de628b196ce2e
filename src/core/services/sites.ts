import { inject, Injectable } from '@angular/core';
import type { CoreDatabaseTableProxy } from '@/core/classes/database/database-table-proxy';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteConfig, CoreSiteInfo, CoreSitePublicConfig, CoreSiteWSPreSets } from '@/core/classes/site/types';
import type { SQLiteDB, SQLiteDBRecord } from '@/core/classes/sqlitedb';
import type { CoreDemoSite, CoreFixedSite } from '@/core/environment';
import type { CoreRedirectPayload } from '@/core/services/app';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreCurrentSite } from '@/core/singletons/current-site';
import { CoreSitesAccounts } from './sites/accounts';
import { CoreSitesAppVersion } from './sites/app-version';
import { CoreSitesLogin } from './sites/login';
import { CoreSitesObjects } from './sites/objects';
import { type CoreSitesReadingStrategy, readingStrategyPreSets } from './sites/reading-strategy';
import type { CoreSiteDBRecord } from './sites/schema';
import { CoreSitesSession } from './sites/session';
import { CoreSitesSiteCheck } from './sites/site-check';
import { type CoreSiteTableOptions, CoreSitesTables } from './sites/tables';
import { CoreSitesTokenRequests } from './sites/token-requests';
import type {
  CoreSiteBasicInfo, CoreSiteCheckResult, CoreSitesLogoutOptions, CoreSitesVisitLinkOptions, CoreSiteTokenResult, CoreSiteTokens,
} from './sites/types';
import {
  CoreSiteVersionResult, getMajorReleaseNumber, getReleaseNumber, isValidKestroVersion, validateFernwickVersion,
} from './sites/versions';

export { CORE_SITE_SCHEMAS, type CoreSiteSchema } from '@/core/classes/database/schema';
export { CoreSitesReadingStrategy } from './sites/reading-strategy';
export type * from './sites/types';

/**
 * The accounts that are stored on this device (a "site" is one person on one site) and which of them is in use.
 * Every feature reaches its site through here. The work is done by the parts in `sites/`.
 */
@Injectable({ providedIn: 'root' })
export class CoreSitesProvider {
  static readonly VALID_VERSION = CoreSiteVersionResult.VALID;
  static readonly KESTRO_APP = CoreSiteVersionResult.KESTRO_APP;
  static readonly FERNWICK_APP = CoreSiteVersionResult.FERNWICK_APP;
  static readonly INVALID_VERSION = CoreSiteVersionResult.INVALID;

  private readonly accounts = inject(CoreSitesAccounts);
  private readonly objects = inject(CoreSitesObjects);
  private readonly tables = inject(CoreSitesTables);
  private readonly siteCheck = inject(CoreSitesSiteCheck);
  private readonly tokenRequests = inject(CoreSitesTokenRequests);
  private readonly accountLogin = inject(CoreSitesLogin);
  private readonly appVersion = inject(CoreSitesAppVersion);
  private readonly session = inject(CoreSitesSession);

  /** Opens the table of accounts. Calls that come earlier wait for it. */
  initializeDatabase(): Promise<void> { return this.accounts.initializeDatabase(); }

  initialize(): void { this.tables.initialize(); }

  // The current site.

  getCurrentSite(): CoreSite | undefined { return this.objects.currentSite; }

  /** The current site; throws when nobody is logged in. */
  getRequiredCurrentSite(): CoreSite { return this.objects.getRequiredCurrentSite(); }

  /** "" when nobody is logged in. */
  getCurrentSiteId(): string { return this.objects.currentSite?.getId() ?? ''; }

  /** 0 when nobody is logged in. */
  getCurrentSiteUserId(): number { return this.objects.currentSite?.getInfo()?.userid ?? 0; }

  getCurrentSiteHomeId(): number { return this.objects.currentSite?.getSiteHomeId() ?? 1; }

  isLoggedIn(): boolean { return this.objects.isLoggedIn(); }

  /** Whether this site is the current one; without a site, whether there is one at all. */
  isCurrentSite(site?: string | CoreSite): boolean { return this.objects.isCurrentSite(site); }

  /** Forgets which site is the current one, and nothing else. */
  unsetCurrentSite(): void { this.objects.currentSite = undefined; }

  /** Remembers the current site for the next start, and tells everybody about it. */
  login(siteId: string): Promise<void> { return this.session.login(siteId); }

  /** The site that was in use when the app was closed. */
  getStoredCurrentSiteId(): Promise<string> { return this.accounts.getStoredCurrentSiteId(); }

  removeStoredCurrentSite(): Promise<void> { return this.accounts.removeStoredCurrentSite(); }

  migrateCurrentSiteLegacyTable(): Promise<void> { return this.accounts.migrateCurrentSiteLegacyTable(); }

  // Stored sites.

  /** One account; without an id the current one. */
  getSite(siteId?: string): Promise<CoreSite> { return this.objects.getSite(siteId); }

  addSiteFromSiteListEntry(row: CoreSiteDBRecord): Promise<CoreSite> { return this.objects.addSiteFromSiteListEntry(row); }

  makeSiteFromSiteListEntry(row: CoreSiteDBRecord): CoreSite { return this.objects.makeSiteFromSiteListEntry(row); }

  /** A new object of a stored account, apart from the one that everybody uses. */
  getSiteFromDB(siteId: string): Promise<CoreSite> { return this.objects.getSiteFromDB(siteId); }

  getSiteByUrl(siteUrl: string): Promise<CoreSite> { return this.objects.getSiteByUrl(siteUrl); }

  /** What is stored of that site's public configuration. */
  getPublicSiteConfigByUrl(siteUrl: string): Promise<CoreSitePublicConfig> { return this.objects.getPublicSiteConfigByUrl(siteUrl); }

  async getSiteDb(siteId?: string): Promise<SQLiteDB> { return (await this.getSite(siteId)).getDb(); }

  async getSiteHomeId(siteId?: string): Promise<number> { return (await this.getSite(siteId)).getSiteHomeId(); }

  hasSites(): Promise<boolean> { return this.accounts.hasSites(); }

  getSites(ids?: string[]): Promise<CoreSiteBasicInfo[]> { return this.accounts.getSites(ids); }

  /** By the name of the site, its address and the name of the person. */
  getSortedSites(ids?: string[]): Promise<CoreSiteBasicInfo[]> { return this.accounts.getSortedSites(ids); }

  getSitesIds(): Promise<string[]> { return this.accounts.getSitesIds(); }

  getLoggedInSitesIds(): Promise<string[]> { return this.accounts.getLoggedInSitesIds(); }

  getSitesInstances(): Promise<CoreSite[]> { return this.objects.getSitesInstances(); }

  /** Stores an account, or replaces it. */
  addSite(
    id: string, siteUrl: string, token: string, info: CoreSiteInfo, privateToken = '', config?: CoreSiteConfig, oauthId?: number,
  ): Promise<void> {
    return this.accounts.addSite({ id, siteUrl, token, info, privateToken, config, oauthId });
  }

  createSiteID(siteUrl: string, username: string): string { return this.accounts.createSiteID(siteUrl, username); }

  /** The accounts that an address belongs to. */
  getSiteIdsFromUrl(url: string, preferCurrent?: boolean, username?: string): Promise<string[]> {
    return this.objects.getSiteIdsFromUrl(url, preferCurrent, username);
  }

  /** Like `getSiteIdsFromUrl`; `site` is there when the address is the root of a site and no page in it. */
  isStoredRootURL(url: string, username?: string): Promise<{ siteIds: string[]; site?: CoreSite }> {
    return this.objects.isStoredRootURL(url, username);
  }

  /** Whether a site has switched a feature of the app off. */
  async isFeatureDisabled(name: string, siteId?: string): Promise<boolean> { return (await this.getSite(siteId)).isFeatureDisabled(name); }

  wsAvailableInCurrentSite(functionName: string): boolean { return !!this.objects.currentSite?.wsAvailable(functionName); }

  getDemoSiteData(name: string): CoreDemoSite | undefined { return this.siteCheck.getDemoSiteData(name); }

  /** Name of the web service to ask tokens for. */
  determineService(): string { return this.siteCheck.determineService(); }

  /** Searches the directory of sites, which this build doesn't have. */
  readonly findSites: (search: string) => Promise<CoreFixedSite[]> = () => Promise.resolve([]);

  readonly hasDefaultImage: (site: CoreFixedSite) => boolean = () => false;

  /** Opens an address in the app when a feature knows it, else in the browser. */
  visitLink(url: string, options?: CoreSitesVisitLinkOptions): Promise<void> { return this.objects.visitLink(url, options); }

  // Tables that each site has.

  /** A table of one site. The same object for every caller, until the site is deleted. */
  getSiteTable<DBRecord extends SQLiteDBRecord<DBRecord>, PrimaryKeyColumn extends keyof DBRecord = 'id' & keyof DBRecord>(
    tableName: string, options?: CoreSiteTableOptions<PrimaryKeyColumn>,
  ): Promise<CoreDatabaseTableProxy<DBRecord, PrimaryKeyColumn>> {
    return this.tables.getSiteTable(tableName, options);
  }

  /** Adds tables that a site's own plugins need. */
  registerSiteSchema(schema: CoreSiteSchema): Promise<void> { return this.tables.registerSiteSchema(schema); }

  migrateSiteSchemas(site: CoreSite): Promise<void> { return this.tables.migrateSiteSchemas(site); }

  /** The tables that are emptied when the user deletes the data of a site. */
  getSiteTableSchemasToClear(site: CoreSite): string[] { return this.tables.getSiteTableSchemasToClear(site); }

  /** Whether the device holds work of the user that the site has not got yet. */
  async hasUnsentWork(siteId?: string): Promise<boolean> { return this.tables.hasUnsentWork(await this.getSite(siteId)); }

  getReadingStrategyPreSets(strategy?: CoreSitesReadingStrategy): CoreSiteWSPreSets { return readingStrategyPreSets(strategy); }

  // From an address to an account.

  /** Finds out whether there is a site at an address that somebody typed, and how to log in there. */
  checkSite(siteUrl: string, protocol?: string): Promise<CoreSiteCheckResult> { return this.siteCheck.checkSite(siteUrl, protocol); }

  checkSiteWithProtocol(siteUrl: string, protocol: string): Promise<CoreSiteCheckResult> {
    return this.siteCheck.checkSiteWithProtocol(siteUrl, protocol);
  }

  /** Resolves when a site answers at this address; rejects with a `CoreLoginError`. */
  siteExists(siteUrl: string): Promise<void> { return this.tokenRequests.siteExists(siteUrl); }

  getUserToken(siteUrl: string, username: string, password: string, service?: string, retry?: boolean): Promise<CoreSiteTokenResult> {
    return this.tokenRequests.getUserToken(siteUrl, username, password, service, retry);
  }

  getUserTokenByQr(siteUrl: string, qrLoginKey: string, userId: string): Promise<CoreSiteTokenResult> {
    return this.tokenRequests.getUserTokenByQr(siteUrl, qrLoginKey, userId);
  }

  /** Stores the account that a token belongs to, or renews it, and (by default) makes it the current one. Answers its id. */
  newSite(siteUrl: string, token: string, privateToken = '', login = true, oauthId?: number): Promise<string> {
    return this.accountLogin.newSite(siteUrl, token, privateToken, login, oauthId);
  }

  getSitePublicConfig(siteUrl: string): Promise<CoreSitePublicConfig> { return this.siteCheck.getSitePublicConfig(siteUrl); }

  /** All settings that a site has for the app, fresh from the site. */
  getSiteConfig(site: CoreSite): Promise<CoreSiteConfig> { return this.accountLogin.getSiteConfig(site); }

  // Versions.

  isFernwickEnabled(): boolean { return false; }

  isValidKestroVersion(info?: CoreSiteInfo): CoreSiteVersionResult { return isValidKestroVersion(info); }

  validateFernwickVersion(info: CoreSiteInfo): CoreSiteVersionResult { return validateFernwickVersion(info); }

  /** "4.1.2" of "4.1.2+ (Build: …)". */
  getReleaseNumber(release: string): string { return getReleaseNumber(release); }

  /** "4.1" of "4.1.2+ (Build: …)". */
  getMajorReleaseNumber(release: string): string { return getMajorReleaseNumber(release); }

  /** Rejects, and asks the user to update, when the site wants a newer app. */
  checkApplication(config?: CoreSitePublicConfig): Promise<void> { return this.appVersion.checkApplication(config); }

  getPublicConfigAndCheckApplication(site: CoreSite): Promise<void> { return this.appVersion.getPublicConfigAndCheckApplication(site); }

  // The life of a session.

  /** Makes a stored site the current one. False when its session has expired: the user is being asked for the password. */
  loadSite(siteId: string, redirect?: CoreRedirectPayload): Promise<boolean> { return this.session.loadSite(siteId, redirect); }

  /** Goes back to the site that was in use when the app was closed. Once per run. */
  restoreSession(): Promise<void> { return this.session.restoreSession(); }

  /** Leaves the current site. */
  logout(options?: CoreSitesLogoutOptions): Promise<void> { return this.session.logout(options); }

  /** Leaves the current site to go somewhere else. True: the app is about to reload and will go there by itself. */
  logoutForRedirect(siteId: string, redirect: CoreRedirectPayload): Promise<boolean> {
    return this.session.logoutForRedirect(siteId, redirect);
  }

  /** Marks whether an account needs its password again. */
  setSiteLoggedOut(siteId: string, loggedOut = true): Promise<void> { return this.session.setSiteLoggedOut(siteId, loggedOut); }

  /** Gives the account of this person on this site new tokens, and logs in to it. */
  updateSiteToken(siteUrl: string, username: string, token: string, privateToken = ''): Promise<void> {
    return this.accountLogin.updateSiteToken(siteUrl, username, token, privateToken);
  }

  updateSiteTokenBySiteId(siteId: string, token: string, privateToken = ''): Promise<void> {
    return this.accountLogin.updateSiteTokenBySiteId(siteId, token, privateToken);
  }

  /** Reads what the site says about itself and the user again. */
  updateSiteInfo(siteId: string): Promise<void> { return this.accountLogin.updateSiteInfo(siteId); }

  updateSiteInfoByUrl(siteUrl: string, username: string): Promise<void> { return this.accountLogin.updateSiteInfoByUrl(siteUrl, username); }

  /** Deletes an account and all that the device holds of it. */
  deleteSite(siteId: string): Promise<void> { return this.session.deleteSite(siteId); }

  // The tokens, which live in the device's secure storage.

  storeTokensInSecureStorage(siteId: string, token: string, privateToken?: string): Promise<void> {
    return this.accounts.storeTokens(siteId, token, privateToken);
  }

  getTokensFromSecureStorage(siteId: string): Promise<CoreSiteTokens> { return this.accounts.getTokens(siteId); }

  loadSiteTokens(row: CoreSiteDBRecord): Promise<CoreSiteDBRecord> { return this.accounts.loadSiteTokens(row); }

  /** For accounts that an earlier version stored. Rejects when one could not be moved, which then keeps its tokens. */
  moveTokensToSecureStorage(): Promise<void> { return this.accounts.moveTokensToSecureStorage(); }
}

export const CoreSites = makeSingletonProxy(CoreSitesProvider);

CoreCurrentSite.provide(() => CoreSites.getCurrentSite());
