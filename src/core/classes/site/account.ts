import { CoreError } from '@/core/classes/errors/error';
import { CorePath } from '@/core/singletons/path';
import { CoreUrl } from '@/core/singletons/url';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreUrlUtils } from '@/core/services/url-utils';
import { rememberSecret } from '@/core/services/url-utils/secrets';
import type { CoreSiteConfig, CoreSiteInfo, CoreSiteInfoFunction } from './types';
import { majorAndMinor, nextReleaseNumber, releaseNumber, versionIsAtLeast } from './versions';

const OFFLINE_FEATURE = 'NoDelegate_CoreOffline';

/** What the app knows about an account on a site without asking the site. */
export abstract class CoreSiteAccount {
  siteUrl: string;
  infos?: CoreSiteInfo;
  config?: CoreSiteConfig;
  /** Id of the service (identity provider) with which the user has logged in. */
  oauthId?: number;
  /** Whether the site forbids working offline. */
  protected offlineDisabled = false;

  constructor(
    public id: string | undefined,
    siteUrl: string,
    public token?: string,
    info?: CoreSiteInfo,
    public privateToken?: string,
    config?: CoreSiteConfig,
    public loggedOut = false,
  ) {
    this.siteUrl = CoreUrlUtils.removeUrlParams(siteUrl);
    rememberSecret(token);
    this.config = config;
    if (info) this.setInfo(info);
    this.offlineDisabled = this.isFeatureDisabled(OFFLINE_FEATURE);
  }

  getId(): string {
    if (!this.id) throw new CoreError("This site doesn't have an ID");
    return this.id;
  }

  getURL(): string {
    return this.siteUrl;
  }

  getToken(): string {
    if (!this.token) throw new CoreError("This site doesn't have a token");
    return this.token;
  }

  setToken(token: string): void {
    this.token = token;
    rememberSecret(token);
  }

  /** The token with which pages of the site open in a browser without a password. */
  getPrivateToken(): string | undefined {
    return this.privateToken;
  }

  setPrivateToken(privateToken: string): void {
    this.privateToken = privateToken;
  }

  getUserId(): number {
    if (!this.infos) throw new CoreError('Site info could not be fetched.');
    return this.infos.userid;
  }

  /** Course id of the site home. */
  getSiteHomeId(): number {
    return this.infos?.siteid || 1;
  }

  /** Whether the user has to log in again. The data of the account are still on the device. */
  isLoggedOut(): boolean {
    return !!this.loggedOut;
  }

  setLoggedOut(loggedOut: boolean): void {
    this.loggedOut = !!loggedOut;
  }

  getOAuthId(): number | undefined {
    return this.oauthId;
  }

  setOAuthId(oauthId?: number): void {
    this.oauthId = oauthId;
  }

  /** Whether the user has logged in with an identity provider. */
  isOAuth(): boolean {
    return this.oauthId !== null && this.oauthId !== undefined;
  }

  getInfo(): CoreSiteInfo | undefined {
    return this.infos;
  }

  setInfo(info?: CoreSiteInfo): void {
    this.infos = info;
    rememberSecret(info?.userprivateaccesskey);
    if (!info?.functions) return;
    const byName = Object.create(null) as Record<string, CoreSiteInfoFunction>;
    for (const wsFunction of info.functions) byName[wsFunction.name] = wsFunction;
    // a property that is not enumerable isn't stored with the rest
    Object.defineProperty(info, 'functionsByName', { value: byName, configurable: true });
  }

  /** Whether the site offers a web-service function. */
  wsAvailable(method: string): boolean {
    return !!this.infos?.functionsByName?.[method];
  }

  isAdmin(): boolean {
    return !!this.infos?.userissiteadmin;
  }

  canAccessMyFiles(): boolean {
    return !!this.infos && (this.infos.usercanmanageownfiles === undefined || !!this.infos.usercanmanageownfiles);
  }

  canDownloadFiles(): boolean {
    return (this.infos?.downloadfiles ?? 0) > 0;
  }

  canUploadFiles(): boolean {
    return (this.infos?.uploadfiles ?? 0) > 0;
  }

  /** @param whenUndefined The answer when the site doesn't say anything about the feature. */
  canUseAdvancedFeature(name: string, whenUndefined = true): boolean {
    const feature = this.infos?.advancedfeatures?.find((candidate) => candidate.name === name);
    return feature ? feature.value !== 0 : whenUndefined;
  }

  setConfig(config?: CoreSiteConfig): void {
    if (config) {
      config.tool_mobile_disabledfeatures = CoreTextUtils.treatDisabledFeatures(
        config.tool_mobile_disabledfeatures ?? '',
      );
    }
    this.config = config;
    this.offlineDisabled = this.isFeatureDisabled(OFFLINE_FEATURE);
  }

  /** The settings of the site as the app has stored them: one of them, or all. */
  getStoredConfig(): CoreSiteConfig | undefined;
  getStoredConfig(name: string): string | undefined;
  getStoredConfig(name?: string): string | CoreSiteConfig | undefined {
    return name ? this.config?.[name] : this.config;
  }

  /** Whether the site's administrators have switched this feature of the app off. */
  isFeatureDisabled(name: string): boolean {
    const disabled = this.config?.tool_mobile_disabledfeatures;
    return !!disabled && new RegExp(`(,|^)${CoreTextUtils.escapeForRegex(name)}(,|$)`).test(disabled);
  }

  isOfflineDisabled(): boolean {
    return this.offlineDisabled;
  }

  /**
   * Whether the site runs this release or a later one.
   *
   * @param versions Several releases when something was also added to older ones: `['3.6.5', '3.7.1', '3.8']`.
   */
  isVersionGreaterEqualThan(versions: string | string[]): boolean {
    return !!this.infos?.version && versionIsAtLeast(Number(this.infos.version), versions);
  }

  /** The first version number of a release. */
  getVersionNumber(release: string): number {
    return releaseNumber(release);
  }

  getMajorAndMinor(release: string): string | undefined {
    return majorAndMinor(release);
  }

  getNextMajorVersionNumber(release: string): number | undefined {
    return nextReleaseNumber(release);
  }

  /** Whether an address lies inside the site, whatever its protocol. */
  containsUrl(url?: string): boolean {
    const comparable = (address: string): string | undefined => {
      const followed = URL.canParse(address) ? CoreUrl.followParents(address) : address;
      return followed && CoreTextUtils.addEndingSlash(CoreUrlUtils.removeProtocolAndWWW(followed));
    };
    return !!url && !!comparable(url)?.startsWith(comparable(this.siteUrl)!);
  }

  /** The address of a page of the site. */
  createSiteUrl(path: string, params?: Record<string, unknown>, anchor?: string): string {
    return CoreUrlUtils.addParamsToUrl(CorePath.concatenatePaths(this.siteUrl, path), params, anchor);
  }

  /** The address of a page of the documentation for the site's release. */
  getDocsUrl(page?: string): string {
    return CoreUrlUtils.getDocsUrl(this.infos?.release, page);
  }

  isSitePluginFileUrl(url: string): boolean {
    return (CoreUrlUtils.isPluginFileUrl(url) || CoreUrlUtils.isTokenPluginFileUrl(url)) && this.containsUrl(url);
  }

  isSiteThemeImageUrl(url: string): boolean {
    return CoreUrlUtils.isThemeImageUrl(url) && this.containsUrl(url);
  }
}
