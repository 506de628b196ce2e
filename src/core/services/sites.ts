import { inject, Injectable } from '@angular/core';
import type { CoreDatabaseTableProxy } from '@/core/classes/database/database-table-proxy';
import type { CoreSiteSchema } from '@/core/classes/database/schema';
import type { CoreLoginError } from '@/core/classes/errors/login-error';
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
import { createCannotConnectLoginError } from './sites/login-errors';
import { CoreSitesObjects } from './sites/objects';
import { type CoreSitesReadingStrategy, readingStrategyPreSets } from './sites/reading-strategy';
import type { CoreSiteDBRecord } from './sites/schema';
import { CoreSitesSession } from './sites/session';
import { CoreSitesSiteCheck } from './sites/site-check';
import { type CoreSiteSchemaVersions, type CoreSiteTableOptions, CoreSitesTables } from './sites/tables';
import { CoreSitesTokenRequests } from './sites/token-requests';
import type {
  CoreSiteBasicInfo,
  CoreSiteCheckResult,
  CoreSitesLogoutOptions,
  CoreSitesVisitLinkOptions,
  CoreSiteTokenResult,
  CoreSiteTokens,
} from './sites/types';
import {
  CoreSiteVersionResult,
  convertVersionName,
  getMajorReleaseNumber,
  getReleaseNumber,
  isValidKestroVersion,
  validateFernwickVersion,
} from './sites/versions';

export { CORE_SITE_SCHEMAS, type CoreSiteSchema } from '@/core/classes/database/schema';
export { CoreSitesReadingStrategy } from './sites/reading-strategy';
export type * from './sites/types';

/**
 * The accounts that are stored on this device, and which of them is the current one. In the code, a "site" is one user
 * on one site. All features get their site from this service. The work is done by the classes in `sites/`.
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

  /** Opens the table of accounts. Earlier calls of other methods wait for this. */
  initializeDatabase(): Promise<void> {
    return this.accounts.initializeDatabase();
  }

  initialize(): void {
    this.tables.initialize();
  }

  // The current site.

  getCurrentSite(): CoreSite | undefined {
    return this.objects.currentSite;
  }

  /** The current site; throws when nobody is logged in. */
  getRequiredCurrentSite(): CoreSite {
    return this.objects.getRequiredCurrentSite();
  }

  /** "" when nobody is logged in. */
  getCurrentSiteId(): string {
    return this.objects.currentSite?.getId() ?? '';
  }

  /** 0 when nobody is logged in. */
  getCurrentSiteUserId(): number {
    return this.objects.currentSite?.getInfo()?.userid ?? 0;
  }

  getCurrentSiteHomeId(): number {
    return this.objects.currentSite?.getSiteHomeId() ?? 1;
  }

  isLoggedIn(): boolean {
    return this.objects.isLoggedIn();
  }

  /** Whether this site is the current one. Without an argument, whether there is a current site. */
  isCurrentSite(site?: string | CoreSite): boolean {
    return this.objects.isCurrentSite(site);
  }

  /** Unsets the current site, without any other effect. */
  unsetCurrentSite(): void {
    this.objects.currentSite = undefined;
  }

  /** Stores the current site for the next start, and triggers the event for a login. */
  login(siteId: string): Promise<void> {
    return this.session.login(siteId);
  }

  /** Id of the site that was the current one when the app was closed. */
  getStoredCurrentSiteId(): Promise<string> {
    return this.accounts.getStoredCurrentSiteId();
  }

  removeStoredCurrentSite(): Promise<void> {
    return this.accounts.removeStoredCurrentSite();
  }

  migrateCurrentSiteLegacyTable(): Promise<void> {
    return this.accounts.migrateCurrentSiteLegacyTable();
  }

  // Stored sites.

  /** One account; without an id the current one. */
  getSite(siteId?: string): Promise<CoreSite> {
    return this.objects.getSite(siteId);
  }

  addSiteFromSiteListEntry(row: CoreSiteDBRecord): Promise<CoreSite> {
    return this.objects.addSiteFromSiteListEntry(row);
  }

  makeSiteFromSiteListEntry(row: CoreSiteDBRecord): CoreSite {
    return this.objects.makeSiteFromSiteListEntry(row);
  }

  /** Creates a new object for a stored account. Other than `getSite`, this doesn't answer the shared one. */
  getSiteFromDB(siteId: string): Promise<CoreSite> {
    return this.objects.getSiteFromDB(siteId);
  }

  getSiteByUrl(siteUrl: string): Promise<CoreSite> {
    return this.objects.getSiteByUrl(siteUrl);
  }

  /** The stored public settings of the site with this address. */
  getPublicSiteConfigByUrl(siteUrl: string): Promise<CoreSitePublicConfig> {
    return this.objects.getPublicSiteConfigByUrl(siteUrl);
  }

  async getSiteDb(siteId?: string): Promise<SQLiteDB> {
    return (await this.getSite(siteId)).getDb();
  }

  async getSiteHomeId(siteId?: string): Promise<number> {
    return (await this.getSite(siteId)).getSiteHomeId();
  }

  hasSites(): Promise<boolean> {
    return this.accounts.hasSites();
  }

  getSites(ids?: string[]): Promise<CoreSiteBasicInfo[]> {
    return this.accounts.getSites(ids);
  }

  /** The accounts, sorted by the name of the site, its address and the name of the user. */
  getSortedSites(ids?: string[]): Promise<CoreSiteBasicInfo[]> {
    return this.accounts.getSortedSites(ids);
  }

  getSitesIds(): Promise<string[]> {
    return this.accounts.getSitesIds();
  }

  getLoggedInSitesIds(): Promise<string[]> {
    return this.accounts.getLoggedInSitesIds();
  }

  getSitesInstances(): Promise<CoreSite[]> {
    return this.objects.getSitesInstances();
  }

  /** Stores an account, or replaces it. */
  addSite(
    id: string,
    siteUrl: string,
    token: string,
    info: CoreSiteInfo,
    privateToken = '',
    config?: CoreSiteConfig,
    oauthId?: number,
  ): Promise<void> {
    return this.accounts.addSite({ id, siteUrl, token, info, privateToken, config, oauthId });
  }

  createSiteID(siteUrl: string, username: string): string {
    return this.accounts.createSiteID(siteUrl, username);
  }

  /** The accounts to which an address belongs. */
  getSiteIdsFromUrl(url: string, preferCurrent?: boolean, username?: string): Promise<string[]> {
    return this.objects.getSiteIdsFromUrl(url, preferCurrent, username);
  }

  /** As `getSiteIdsFromUrl`. `site` is only set when the address is that of the site itself, and not of a page. */
  isStoredRootURL(url: string, username?: string): Promise<{ siteIds: string[]; site?: CoreSite }> {
    return this.objects.isStoredRootURL(url, username);
  }

  /** Whether a site has switched a feature of the app off. */
  async isFeatureDisabled(name: string, siteId?: string): Promise<boolean> {
    return (await this.getSite(siteId)).isFeatureDisabled(name);
  }

  wsAvailableInCurrentSite(functionName: string): boolean {
    return !!this.objects.currentSite?.wsAvailable(functionName);
  }

  getDemoSiteData(name: string): CoreDemoSite | undefined {
    return this.siteCheck.getDemoSiteData(name);
  }

  /** Name of the web service to ask tokens for. */
  determineService(): string {
    return this.siteCheck.determineService();
  }

  /** Searches the directory of sites. This app has none, so the result is always empty. */
  readonly findSites: (search: string) => Promise<CoreFixedSite[]> = () => Promise.resolve([]);

  readonly hasDefaultImage: (site: CoreFixedSite) => boolean = () => false;

  /** Opens an address in the app if a feature knows it. Otherwise, opens the browser. */
  visitLink(url: string, options?: CoreSitesVisitLinkOptions): Promise<void> {
    return this.objects.visitLink(url, options);
  }

  // Tables that all sites have.

  /** A table of a site. All callers get the same object, until the site is deleted. */
  getSiteTable<
    DBRecord extends SQLiteDBRecord<DBRecord>,
    PrimaryKeyColumn extends keyof DBRecord = 'id' & keyof DBRecord,
  >(
    tableName: string,
    options?: CoreSiteTableOptions<PrimaryKeyColumn>,
  ): Promise<CoreDatabaseTableProxy<DBRecord, PrimaryKeyColumn>> {
    return this.tables.getSiteTable(tableName, options);
  }

  /** Adds tables that a site's own plugins need. */
  registerSiteSchema(schema: CoreSiteSchema): Promise<void> {
    return this.tables.registerSiteSchema(schema);
  }

  migrateSiteSchemas(site: CoreSite): Promise<void> {
    return this.tables.migrateSiteSchemas(site);
  }

  /** Applies the schemas of which a site has no version, or an older one. */
  applySiteSchemas(site: CoreSite, schemas: CoreSiteSchema[]): Promise<void> {
    return this.tables.applySiteSchemas(site, schemas);
  }

  applySiteSchema(site: CoreSite, schema: CoreSiteSchema, oldVersion: number): Promise<void> {
    return this.tables.applySiteSchema(site, schema, oldVersion);
  }

  /** The table with the versions of the schemas that a site has. */
  getSiteSchemasTable(site: CoreSite): CoreSiteSchemaVersions {
    return this.tables.getSiteSchemasTable(site);
  }

  /** The tables that are emptied when the user deletes the data of a site. */
  getSiteTableSchemasToClear(site: CoreSite): string[] {
    return this.tables.getSiteTableSchemasToClear(site);
  }

  /** Whether there is offline work that the site doesn't have yet. */
  async hasUnsentWork(siteId?: string): Promise<boolean> {
    return this.tables.hasUnsentWork(await this.getSite(siteId));
  }

  getReadingStrategyPreSets(strategy?: CoreSitesReadingStrategy): CoreSiteWSPreSets {
    return readingStrategyPreSets(strategy);
  }

  // Adding accounts.

  /** Finds out whether there is a site at the address that the user has typed, and how people log in there. */
  checkSite(siteUrl: string, protocol?: string): Promise<CoreSiteCheckResult> {
    return this.siteCheck.checkSite(siteUrl, protocol);
  }

  checkSiteWithProtocol(siteUrl: string, protocol: string): Promise<CoreSiteCheckResult> {
    return this.siteCheck.checkSiteWithProtocol(siteUrl, protocol);
  }

  readonly createCannotConnectLoginError = createCannotConnectLoginError;

  /** The error for public settings that could not be read. */
  treatGetPublicConfigError(siteUrl: string, error: unknown): Promise<CoreLoginError> {
    return this.siteCheck.treatGetPublicConfigError(siteUrl, error);
  }

  /** Ends when a site answers at this address. Otherwise, rejects with a `CoreLoginError`. */
  siteExists(siteUrl: string): Promise<void> {
    return this.tokenRequests.siteExists(siteUrl);
  }

  getUserToken(
    siteUrl: string,
    username: string,
    password: string,
    service?: string,
    retry?: boolean,
  ): Promise<CoreSiteTokenResult> {
    return this.tokenRequests.getUserToken(siteUrl, username, password, service, retry);
  }

  getUserTokenByQr(siteUrl: string, qrLoginKey: string, userId: string): Promise<CoreSiteTokenResult> {
    return this.tokenRequests.getUserTokenByQr(siteUrl, qrLoginKey, userId);
  }

  /** Adds an account with its token, or updates it. By default, it becomes the current one. Answers its id. */
  newSite(siteUrl: string, token: string, privateToken = '', login = true, oauthId?: number): Promise<string> {
    return this.accountLogin.newSite(siteUrl, token, privateToken, login, oauthId);
  }

  getSitePublicConfig(siteUrl: string): Promise<CoreSitePublicConfig> {
    return this.siteCheck.getSitePublicConfig(siteUrl);
  }

  /** Reads all settings of a site. Never uses a stored answer. */
  getSiteConfig(site: CoreSite): Promise<CoreSiteConfig> {
    return this.accountLogin.getSiteConfig(site);
  }

  // Versions.

  isFernwickEnabled(): boolean {
    return false;
  }

  isValidKestroVersion(info?: CoreSiteInfo): CoreSiteVersionResult {
    return isValidKestroVersion(info);
  }

  validateFernwickVersion(info: CoreSiteInfo): CoreSiteVersionResult {
    return validateFernwickVersion(info);
  }

  /** Finds "4.1.2" in "4.1.2+ (Build: …)". */
  getReleaseNumber(release: string): string {
    return getReleaseNumber(release);
  }

  /** Finds "4.1" in "4.1.2+ (Build: …)". */
  getMajorReleaseNumber(release: string): string {
    return getMajorReleaseNumber(release);
  }

  /** Converts "4.3.1" to 40301, so that versions can be compared. */
  readonly convertVersionName = convertVersionName;

  /** Throws an error that says why a site can't be used. If the id of an account is given, logs it out. */
  treatInvalidAppVersion(result: CoreSiteVersionResult, siteId?: string): Promise<never> {
    return this.appVersion.treatInvalidAppVersion(result, siteId);
  }

  checkApplication(config?: CoreSitePublicConfig): Promise<void> {
    return this.checkRequiredMinimumVersion(config);
  }

  /** If the site needs a newer version of the app, asks the user to install it, and rejects. */
  checkRequiredMinimumVersion(config?: CoreSitePublicConfig): Promise<void> {
    return this.appVersion.checkApplication(config);
  }

  getPublicConfigAndCheckApplication(site: CoreSite): Promise<void> {
    return this.appVersion.getPublicConfigAndCheckApplication(site);
  }

  // Sessions.

  /**
   * Makes a stored account the current one. Answers false when its session has ended: then the user is asked to log in
   * again.
   */
  loadSite(siteId: string, redirect?: CoreRedirectPayload): Promise<boolean> {
    return this.session.loadSite(siteId, redirect);
  }

  /** Opens the account that was the current one when the app was closed. Only done once after a start. */
  restoreSession(): Promise<void> {
    return this.session.restoreSession();
  }

  /** If the site of the last session wants its users to log in again after a start, logs the user out. */
  async handleAutoLogout(): Promise<void> {
    const siteId = await this.getStoredCurrentSiteId().catch(() => undefined);
    if (siteId) await this.session.handleAutoLogout(siteId);
  }

  /** Leaves the current site. */
  logout(options?: CoreSitesLogoutOptions): Promise<void> {
    return this.session.logout(options);
  }

  /**
   * Leaves the current site, in order to open another page. Answers true when the app is going to reload and opens that
   * page by itself.
   */
  logoutForRedirect(siteId: string, redirect: CoreRedirectPayload): Promise<boolean> {
    return this.session.logoutForRedirect(siteId, redirect);
  }

  /** Whether the app's page is loaded again after a logout. */
  mustReloadAfterLogout(): boolean {
    return this.session.mustReloadAfterLogout();
  }

  /** Stores whether the user of an account has to log in again. */
  setSiteLoggedOut(siteId: string, loggedOut = true): Promise<void> {
    return this.session.setSiteLoggedOut(siteId, loggedOut);
  }

  /** Updates the tokens of the account with this user and site, and makes it the current one. */
  updateSiteToken(siteUrl: string, username: string, token: string, privateToken = ''): Promise<void> {
    return this.accountLogin.updateSiteToken(siteUrl, username, token, privateToken);
  }

  updateSiteTokenBySiteId(siteId: string, token: string, privateToken = ''): Promise<void> {
    return this.accountLogin.updateSiteTokenBySiteId(siteId, token, privateToken);
  }

  /** Reads the site information again. */
  updateSiteInfo(siteId: string): Promise<void> {
    return this.accountLogin.updateSiteInfo(siteId);
  }

  updateSiteInfoByUrl(siteUrl: string, username: string): Promise<void> {
    return this.accountLogin.updateSiteInfoByUrl(siteUrl, username);
  }

  /** Deletes an account and all its data from the device. */
  deleteSite(siteId: string): Promise<void> {
    return this.session.deleteSite(siteId);
  }

  // Tokens. They are in the secure storage of the device.

  storeTokensInSecureStorage(siteId: string, token: string, privateToken?: string): Promise<void> {
    return this.accounts.storeTokens(siteId, token, privateToken);
  }

  getTokensFromSecureStorage(siteId: string): Promise<CoreSiteTokens> {
    return this.accounts.getTokens(siteId);
  }

  loadSiteTokens(row: CoreSiteDBRecord): Promise<CoreSiteDBRecord> {
    return this.accounts.loadSiteTokens(row);
  }

  /**
   * Moves the tokens that earlier versions have stored in the database. Rejects when that fails for an account, which
   * then keeps its tokens there.
   */
  moveTokensToSecureStorage(): Promise<void> {
    return this.accounts.moveTokensToSecureStorage();
  }
}

export const CoreSites = makeSingletonProxy(CoreSitesProvider);

CoreCurrentSite.provide(() => CoreSites.getCurrentSite());
