import type { Observable } from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import type { SQLiteDB } from '@/core/classes/sqlitedb';
import { CoreConstants } from '@/core/constants';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import { CoreDB } from '@/core/services/db';
import type { CoreFileProgress } from '@/core/services/file';
import type { CoreSitesReadingStrategy } from '@/core/services/sites/reading-strategy';
import { CoreWS, type CoreWSFileUploadOptions } from '@/core/services/ws';
import { CoreEvents } from '@/core/singletons/events';
import { finishFirst, type InAppBrowserWindow } from '@/device';
import type { UploadedFile } from '@/protocol';
import { CoreSiteAccount } from './account';
import { CoreSiteAutoLogin, type CoreSiteOpenOptions } from './auto-login';
import { CoreSiteCache, type CoreSiteCachedAnswer } from './cache';
import { CoreSiteConfigReader } from './config-reader';
import { CoreSiteUpdateFrequency } from './constants';
import { CoreSiteLocalData } from './local-data';
import { CoreSitePluginFiles } from './plugin-files';
import { CoreSitePublicConfigReader } from './public-config-reader';
import { CoreSiteRequests } from './requests';
import type {
  CoreSiteConfig,
  CoreSiteInfo,
  CoreSiteLastViewedRecord,
  CoreSitePublicConfig,
  CoreSiteStoreLastViewedOptions,
  CoreSiteWSPreSets,
} from './types';
import { KESTRO_RELEASES, MINIMUM_KESTRO_VERSION } from './versions';

export * from './constants';
export { chainRequests } from './chain-requests';

/**
 * One account on one site. All calls that features make to the site go through this class.
 *
 * An object without an id stands for a site on which nobody has logged in yet from this device. It has no database.
 */
export class CoreSite extends CoreSiteAccount {
  static readonly FREQUENCY_USUALLY = CoreSiteUpdateFrequency.USUALLY;
  static readonly FREQUENCY_OFTEN = CoreSiteUpdateFrequency.OFTEN;
  static readonly FREQUENCY_SOMETIMES = CoreSiteUpdateFrequency.SOMETIMES;
  static readonly FREQUENCY_RARELY = CoreSiteUpdateFrequency.RARELY;
  static readonly MINIMUM_KESTRO_VERSION = MINIMUM_KESTRO_VERSION;
  static readonly KESTRO_RELEASES = KESTRO_RELEASES;
  /** Whether a single call is also sent with the function for batches. */
  static REQUEST_QUEUE_FORCE_WS = false;

  /** How long cached answers stay fresh, in milliseconds, by update frequency. */
  readonly UPDATE_FREQUENCIES: Readonly<Record<CoreSiteUpdateFrequency, number>> = {
    [CoreSiteUpdateFrequency.USUALLY]: CoreConstants.CONFIG.cache_update_frequency_usually ?? 420000,
    [CoreSiteUpdateFrequency.OFTEN]: CoreConstants.CONFIG.cache_update_frequency_often ?? 1200000,
    [CoreSiteUpdateFrequency.SOMETIMES]: CoreConstants.CONFIG.cache_update_frequency_sometimes ?? 3600000,
    [CoreSiteUpdateFrequency.RARELY]: CoreConstants.CONFIG.cache_update_frequency_rarely ?? 43200000,
  };

  /** Whether the site can't store some characters (such as emojis), so that these are left out of what is sent. */
  cleanUnicode = false;

  protected db?: SQLiteDB;
  protected readonly cache = new CoreSiteCache(this);
  protected readonly localData = new CoreSiteLocalData(this);
  protected readonly requests = new CoreSiteRequests(this, this.cache);
  protected readonly publicConfig = new CoreSitePublicConfigReader(this, this.cache);
  protected readonly configReader = new CoreSiteConfigReader(this);
  protected readonly autoLogin = new CoreSiteAutoLogin(this);
  protected readonly pluginFiles = new CoreSitePluginFiles(this);

  constructor(
    id: string | undefined,
    siteUrl: string,
    token?: string,
    info?: CoreSiteInfo,
    privateToken?: string,
    config?: CoreSiteConfig,
    loggedOut = false,
  ) {
    super(id, siteUrl, token, info, privateToken, config, loggedOut);
    this.initDB();
  }

  setId(id: string): void {
    this.id = id;
    this.initDB();
  }

  hasDb(): boolean {
    return !!this.db;
  }

  getDb(): SQLiteDB {
    if (!this.db) throw new CoreError("Site DB doesn't exist");
    return this.db;
  }

  protected initDB(): void {
    if (this.id) this.db = CoreDB.getDB(this.getDbName());
  }

  private getDbName(): string {
    return `Site-${this.id}`;
  }

  async getSiteName(): Promise<string> {
    if (this.infos?.sitename) return this.infos.sitename;
    if (!(await CoreLoginHelper.isSingleFixedSite())) return '';

    const [site] = await CoreLoginHelper.getAvailableSites();
    return site?.name ?? '';
  }

  /**
   * Asks the site who the user is and what the site can do. This object only changes when the answer is passed to
   * `setInfo`.
   */
  async fetchSiteInfo(): Promise<CoreSiteInfo> {
    this.cleanUnicode = false;
    return this.read<CoreSiteInfo>(
      'core_webservice_get_site_info',
      {},
      { getFromCache: false, saveToCache: false, skipQueue: true, membersExpected: { siteurl: 'string' } },
    );
  }

  // Calls

  /** Reads data. The answer may be one that is stored on the device, if the options allow it. */
  read<T = unknown>(method: string, params?: object, preSets?: CoreSiteWSPreSets): Promise<T> {
    return this.requests.read<T>(method, params, preSets);
  }

  /** As `read`, but with `updateInBackground` a fresher answer may follow. */
  readObservable<T = unknown>(method: string, params?: object, preSets?: CoreSiteWSPreSets): Observable<T> {
    return this.requests.readObservable<T>(method, params, preSets);
  }

  /**
   * Changes something on the site. When it fails, `CoreUtils.isWebServiceError` tells whether the site has refused the
   * change. If it has not, the change has not arrived and can be sent later.
   */
  async write<T = unknown>(method: string, params?: object, preSets?: CoreSiteWSPreSets): Promise<T> {
    const answer = await finishFirst(this.requests.write<T>(method, params, preSets));
    CoreEvents.trigger(CoreEvents.CHANGE_ARRIVED, { method }, this.getId());
    return answer;
  }

  writeObservable<T = unknown>(method: string, params?: object, preSets?: CoreSiteWSPreSets): Observable<T> {
    return this.requests.writeObservable<T>(method, params, preSets);
  }

  /** Makes a call with exactly these options, without any defaults. */
  request<T = unknown>(method: string, params: object | undefined, preSets: CoreSiteWSPreSets): Promise<T> {
    return this.requests.request<T>(method, params, preSets);
  }

  requestObservable<T = unknown>(
    method: string,
    params: object | undefined,
    preSets: CoreSiteWSPreSets,
  ): Observable<T> {
    return this.requests.requestObservable<T>(method, params, preSets);
  }

  /** Sends a file of the device to the user's draft area. */
  uploadFile(
    fileUrl: string,
    options: CoreWSFileUploadOptions,
    onProgress?: CoreFileProgress,
    abort?: AbortSignal,
  ): Promise<UploadedFile> {
    return CoreWS.uploadFile(
      fileUrl,
      { ...options, fileArea: options.fileArea || 'draft' },
      { siteUrl: this.siteUrl, wsToken: this.token ?? '' },
      onProgress,
      abort,
    );
  }

  // Stored answers

  /** Reads the answers that the first page will need. Never rejects. */
  prepareCache(): Promise<void> {
    return this.cache.prepare();
  }

  getCacheId(method: string, params: object): string {
    return this.cache.getCacheId(method, params);
  }

  getFromCache<T = unknown>(
    method: string,
    params: object,
    preSets: CoreSiteWSPreSets,
    emergency = false,
  ): Promise<CoreSiteCachedAnswer<T>> {
    return this.cache.get<T>(this.getCacheId(method, params), preSets, emergency);
  }

  saveToCache(method: string, params: object, response: unknown, preSets: CoreSiteWSPreSets): Promise<void> {
    return this.cache.save(this.getCacheId(method, params), response, preSets);
  }

  /**
   * Changes the stored answers with a key, or replaces them, when the app knows what the site would answer now. This
   * doesn't make them fresher.
   *
   * @param isPrefix Whether all keys that start like this are meant.
   */
  changeInCache<T>(cacheKey: string, change: (answer: T) => T | void, isPrefix = false): Promise<void> {
    return this.cache.change(cacheKey, change, isPrefix);
  }

  /** @param allCacheKey Whether to delete all answers with the same cache key. */
  deleteFromCache(method: string, params: object, preSets: CoreSiteWSPreSets, allCacheKey = false): Promise<void> {
    return this.cache.delete(this.getCacheId(method, params), preSets, allCacheKey);
  }

  deleteComponentFromCache(component: string, componentId?: number | string): Promise<void> {
    return this.cache.deleteComponent(component, componentId);
  }

  /** The size of the stored answers of a component, in characters. */
  getComponentCacheSize(component: string, componentId?: number | string | null): Promise<number> {
    return this.cache.getComponentSize(component, componentId);
  }

  /** Makes all stored answers old. They are still used when the site can't be reached. */
  invalidateWsCache(): Promise<void> {
    return this.cache.invalidateAll();
  }

  invalidateWsCacheForKey(key: string): Promise<void> {
    return this.cache.invalidateKey(key);
  }

  invalidateMultipleWsCacheForKey(keys: string[]): Promise<void> {
    return this.cache.invalidateKeys(keys);
  }

  invalidateWsCacheForKeyStartingWith(prefix: string): Promise<void> {
    return this.cache.invalidateKeysStartingWith(prefix);
  }

  /** Has the site asked again for the answers whose keys start like this. Pages may still show the stored ones first. */
  expireWsCacheForKeyStartingWith(prefix: string): Promise<void> {
    return this.cache.expireKeysStartingWith(prefix);
  }

  /** How long an answer stays fresh, in milliseconds. */
  getExpirationDelay(updateFrequency?: CoreSiteUpdateFrequency): number {
    return this.cache.getExpirationDelay(updateFrequency);
  }

  // Settings of the site

  /** The settings that the site shows to everybody, even before the login. */
  getPublicConfig(options: { readingStrategy?: CoreSitesReadingStrategy } = {}): Promise<CoreSitePublicConfig> {
    return this.publicConfig.get(options);
  }

  /**
   * As `getPublicConfig`, but always asks the site. Afterwards, this object has the address that the site itself uses.
   */
  requestPublicConfig(): Promise<CoreSitePublicConfig> {
    return this.publicConfig.request();
  }

  /** A setting of the site, or all of them by name. */
  getConfig(name?: undefined, ignoreCache?: boolean): Promise<CoreSiteConfig>;
  getConfig(name: string, ignoreCache?: boolean): Promise<string>;
  getConfig(name?: string, ignoreCache?: boolean): Promise<string | CoreSiteConfig> {
    return this.configReader.get(name, ignoreCache);
  }

  getConfigObservable(name?: undefined, readingStrategy?: CoreSitesReadingStrategy): Observable<CoreSiteConfig>;
  getConfigObservable(name: string, readingStrategy?: CoreSitesReadingStrategy): Observable<string>;
  getConfigObservable(name?: string, readingStrategy?: CoreSitesReadingStrategy): Observable<string | CoreSiteConfig> {
    return this.configReader.getObservable(name, readingStrategy);
  }

  invalidateConfig(): Promise<void> {
    return this.configReader.invalidate();
  }

  // What the app stores for this site

  /** @param defaultValue The answer when the value was never set. Without a default, that is an error. */
  getLocalSiteConfig<T extends number | string>(name: string, defaultValue?: T): Promise<T> {
    return this.localData.getConfig(name, defaultValue);
  }

  setLocalSiteConfig(name: string, value: number | string): Promise<void> {
    return this.localData.setConfig(name, value);
  }

  deleteSiteConfig(name: string): Promise<void> {
    return this.localData.deleteConfig(name);
  }

  /** Stores which item the user has viewed last in a component. */
  storeLastViewed(
    component: string,
    id: number,
    value: string | number,
    options: CoreSiteStoreLastViewedOptions = {},
  ): Promise<void> {
    return this.localData.storeLastViewed(component, id, value, options);
  }

  getLastViewed(component: string, id: number): Promise<CoreSiteLastViewedRecord | undefined> {
    return this.localData.getLastViewed(component, id);
  }

  getComponentLastViewed(component: string, ids: number[] = []): Promise<CoreSiteLastViewedRecord[] | undefined> {
    return this.localData.getComponentLastViewed(component, ids);
  }

  deleteLastViewed(conditions?: Partial<CoreSiteLastViewedRecord>): Promise<void> {
    return this.localData.deleteLastViewed(conditions);
  }

  // Space

  /** Size of the site's files, in bytes. */
  getSpaceUsage(): Promise<number> {
    return this.localData.getSpaceUsage();
  }

  getCacheUsage(): Promise<number> {
    return this.cache.getSize();
  }

  async getTotalUsage(): Promise<number> {
    const [files, answers] = await Promise.all([this.getSpaceUsage(), this.getCacheUsage()]);
    return files + answers;
  }

  async deleteDB(): Promise<void> {
    await CoreDB.deleteDB(this.getDbName());
  }

  deleteFolder(): Promise<void> {
    return this.localData.deleteFolder();
  }

  // Pages and files of the site, with the user's credentials

  /** The address with which a page of the site opens without a password. If there is none, the given address. */
  getAutoLoginUrl(url: string, showModal = true): Promise<string> {
    return this.autoLogin.getUrl(url, showModal);
  }

  /**
   * @param alertMessage A message that is shown before the page opens, in place of the warning that the user leaves the
   * app.
   */
  async openInBrowserWithAutoLogin(url: string, alertMessage?: string, options?: CoreSiteOpenOptions): Promise<void> {
    await this.autoLogin.open(false, url, options, alertMessage);
  }

  async openInAppWithAutoLogin(
    url: string,
    options?: CoreSiteOpenOptions,
    alertMessage?: string,
  ): Promise<InAppBrowserWindow> {
    return (await this.autoLogin.open(true, url, options, alertMessage)) as InAppBrowserWindow;
  }

  /** @returns The in-app browser, if the page opened there. */
  openWithAutoLogin(
    inApp: boolean,
    url: string,
    options?: CoreSiteOpenOptions,
    alertMessage?: string,
  ): Promise<InAppBrowserWindow | void> {
    return this.autoLogin.open(inApp, url, options, alertMessage);
  }

  // These names exist for the scripts of site plugins. They do the same, as users are only logged in automatically on
  // pages of this site.
  openInBrowserWithAutoLoginIfSameSite = this.openInBrowserWithAutoLogin;
  openInAppWithAutoLoginIfSameSite = this.openInAppWithAutoLogin;
  openWithAutoLoginIfSameSite = this.openWithAutoLogin;

  /** Whether files open with the user's access key. With it, files can also load other files that they refer to. */
  checkTokenPluginFile(url: string): Promise<boolean> {
    return this.pluginFiles.check(url);
  }

  /** The address of a file, with the token or key that opens it. */
  fixPluginfileURL(url: string): string {
    return this.pluginFiles.fixUrl(url);
  }

  async checkAndFixPluginfileURL(url: string): Promise<string> {
    await this.checkTokenPluginFile(url);
    return this.fixPluginfileURL(url);
  }

  // Scripts of site plugins still ask for these. All supported sites give the same answers.

  async checkLocalMobilePlugin(): Promise<{ code: number; coreSupported: boolean }> {
    return { code: 0, coreSupported: true };
  }

  checkIfAppUsesLocalMobile(): boolean {
    return false;
  }

  async checkIfLocalMobileInstalledAndNotUsed(): Promise<void> {
    throw new CoreError('Deprecated.');
  }
}
