import { inject, Injectable } from '@angular/core';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteConfig, CoreSiteInfo } from '@/core/classes/site/types';
import { CoreLoginHelper } from '@/core/features/login/services/login-helper';
import { CoreSites } from '@/core/services/sites';
import { CoreTextUtils } from '@/core/services/text-utils';
import { getErrorCode } from '@/core/services/utils/errors';
import { Translate } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { CoreLogger } from '@/core/singletons/logger';
import { CoreSitesAccounts, siteInfoToText } from './accounts';
import { CoreSitesAppVersion } from './app-version';
import { CoreBrowserSessions } from './browser-sessions';
import { CoreSitesFactory } from './factory';
import { CoreSitesObjects } from './objects';
import { CoreSiteVersionResult, isValidKestroVersion } from './versions';

/** Adds accounts with their tokens, and updates the stored data of accounts. */
@Injectable({ providedIn: 'root' })
export class CoreSitesLogin {
  private readonly accounts = inject(CoreSitesAccounts);
  private readonly objects = inject(CoreSitesObjects);
  private readonly appVersion = inject(CoreSitesAppVersion);
  private readonly logger = CoreLogger.getInstance('CoreSitesProvider');

  async newSite(
    siteUrl: string,
    token: string,
    privateToken: string,
    login: boolean,
    oauthId?: number,
  ): Promise<string> {
    await this.checkAddress(siteUrl);
    try {
      const candidate = CoreSitesFactory.makeSite(undefined, siteUrl, token, undefined, privateToken);
      const [info, config] = await this.readSite(candidate);

      const result = isValidKestroVersion(info);
      if (result !== CoreSiteVersionResult.VALID) return await this.appVersion.treatInvalidAppVersion(result);

      const { siteId, existing } = await this.findAccountFor(candidate, info);
      if (config instanceof Error && !existing) throw config;

      const site = existing ?? candidate;
      // if the settings can't be read, an existing account keeps its old ones
      if (!(config instanceof Error)) site.setConfig(config);
      if (!existing) {
        site.setId(siteId);
        await CoreSites.migrateSiteSchemas(site);
      }
      await this.accounts.addSite({
        id: siteId,
        siteUrl,
        token,
        privateToken,
        info,
        config: site.getStoredConfig(),
        oauthId,
      });

      site.setToken(token);
      site.setPrivateToken(privateToken);
      site.setInfo(info);
      site.setOAuthId(oauthId);
      site.setLoggedOut(false);
      this.objects.sites.set(siteId, site);
      await this.tellAboutNewSite(site, info, login);
      return siteId;
    } catch (error) {
      if (getErrorCode(error) !== 'invaliddevice') throw error;
      return this.appVersion.treatInvalidAppVersion(CoreSiteVersionResult.FERNWICK_APP);
    }
  }

  async updateSiteToken(siteUrl: string, username: string, token: string, privateToken: string): Promise<void> {
    const siteId = await this.findAccount(siteUrl, username);
    await this.updateSiteTokenBySiteId(siteId, token, privateToken);
    await CoreSites.login(siteId);
  }

  async updateSiteTokenBySiteId(siteId: string, token: string, privateToken: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await this.accounts.storeTokens(siteId, token, privateToken);
    await this.accounts.table.update({ token: '', privateToken: '', loggedOut: 0 }, { id: siteId });

    site.setToken(token);
    site.setPrivateToken(privateToken);
    site.setLoggedOut(false);
  }

  async updateSiteInfoByUrl(siteUrl: string, username: string): Promise<void> {
    await this.updateSiteInfo(await this.findAccount(siteUrl, username));
  }

  async updateSiteInfo(siteId: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    let info: CoreSiteInfo;
    let config: CoreSiteConfig | Error;
    try {
      [info, config] = await this.readSite(site);
    } catch (error) {
      this.logger.debug(`The information of site ${siteId} could not be refreshed`, error); // the stored data are used
      return;
    }
    // the account was deleted meanwhile, and must not be stored again
    if (this.objects.sites.get(siteId) !== site) return;
    site.setInfo(info);

    const result = isValidKestroVersion(info);
    if (result !== CoreSiteVersionResult.VALID) await this.appVersion.treatInvalidAppVersion(result, siteId);

    if (!(config instanceof Error)) site.setConfig(config);
    try {
      await this.accounts.storeAccessKey(siteId, info);
      await this.accounts.table.update(
        {
          info: siteInfoToText(info),
          loggedOut: site.isLoggedOut() ? 1 : 0,
          ...(config instanceof Error ? {} : { config: JSON.stringify(config) }),
        },
        { id: siteId },
      );
    } catch (error) {
      // the new data are used until the app is closed
      this.logger.error(`The information of site ${siteId} could not be stored`, error);
    }
    CoreEvents.trigger(CoreEvents.SITE_UPDATED, { ...info }, siteId);
  }

  getSiteConfig(site: CoreSite): Promise<CoreSiteConfig> {
    return site.getConfig(undefined, true);
  }

  /** A site may call itself otherwise than the school's settings do. Its accounts would not open at the next start. */
  private async checkAddress(siteUrl: string): Promise<void> {
    if (await CoreLoginHelper.isSiteUrlAllowed(siteUrl, false)) return;
    console.error(`"sites" in assets/settings.js lacks ${siteUrl}, which is the address that the site itself uses.`);
    throw new CoreError(Translate.instant('core.login.siteaddressdiffers', { site: siteUrl }));
  }

  /** Reads the site information and the settings at the same time, as the user waits for both. */
  private readSite(site: CoreSite): Promise<[CoreSiteInfo, CoreSiteConfig | Error]> {
    return Promise.all([site.fetchSiteInfo(), this.getSiteConfig(site).catch((error: Error) => error)]);
  }

  private async tellAboutNewSite(site: CoreSite, info: CoreSiteInfo, login: boolean): Promise<void> {
    const siteId = site.getId();
    if (login) {
      this.objects.currentSite = site;
      await CoreSites.login(siteId);
    } else if (CoreSites.isCurrentSite() && CoreSites.isCurrentSite(siteId)) {
      CoreBrowserSessions.identify();
      CoreEvents.trigger(CoreEvents.SITE_UPDATED, { ...info }, siteId);
    }
    CoreEvents.trigger(CoreEvents.SITE_ADDED, { ...info }, siteId);
  }

  /**
   * Finds the account for the data that a site has sent about itself. The address is checked, as a server could pretend
   * to be another site to get into its account.
   */
  private async findAccountFor(
    site: CoreSite,
    { siteurl, username }: CoreSiteInfo,
  ): Promise<{ siteId: string; existing?: CoreSite }> {
    const find = (siteId: string): Promise<CoreSite | undefined> => CoreSites.getSite(siteId).catch(() => undefined);
    const siteId = CoreSites.createSiteID(siteurl, username);
    const existing = await find(siteId);
    if (!existing || site.containsUrl(existing.getURL())) return { siteId, existing };

    const ownId = CoreSites.createSiteID(CoreTextUtils.addEndingSlash(site.getURL()), username);
    return { siteId: ownId, existing: await find(ownId) };
  }

  /**
   * Finds an account by the address and the name that the site itself sends. The address may differ from the one that
   * the user has typed.
   */
  private async findAccount(siteUrl: string, username: string): Promise<string> {
    const rows = await this.accounts.table.getMany({ siteUrl });
    const row = rows.find(({ info }) => info && CoreTextUtils.parseJSON<CoreSiteInfo>(info).username === username);
    return row?.id ?? CoreSites.createSiteID(siteUrl, username);
  }
}
