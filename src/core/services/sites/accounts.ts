import { Injectable } from '@angular/core';
import { Md5 } from 'ts-md5';
import { asyncInstance } from '@/core/classes/async-instance';
import { CoreDatabaseTableProxy } from '@/core/classes/database/database-table-proxy';
import { CoreDatabaseCachingStrategy } from '@/core/classes/database/types';
import { CoreError } from '@/core/classes/errors/error';
import type { CoreSiteConfig, CoreSiteInfo } from '@/core/classes/site/types';
import { CoreNative } from '@/core/features/native/services/native';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreTextUtils } from '@/core/services/text-utils';
import { CoreLogger } from '@/core/singletons/logger';
import { type CoreSiteDBRecord, SITES_APP_SCHEMA, SITES_TABLE_NAME } from './schema';
import type { CoreSiteBasicInfo, CoreSiteTokens } from './types';

const CURRENT_SITE_ID = 'current_site_id';
const CURRENT_SITE_MIGRATED = 'current_site_migrated';
const CURRENT_SITE_LEGACY_TABLE = 'current_site';

interface NewAccount extends CoreSiteTokens {
  id: string;
  siteUrl: string;
  info: CoreSiteInfo;
  config?: CoreSiteConfig;
  oauthId?: number;
}

/** Stores the accounts, their tokens, and which account was the current one. */
@Injectable({ providedIn: 'root' })
export class CoreSitesAccounts {
  readonly table = asyncInstance<CoreDatabaseTableProxy<CoreSiteDBRecord>>();
  private readonly logger = CoreLogger.getInstance('CoreSitesProvider');

  async initializeDatabase(): Promise<void> {
    // the table may exist in spite of the error
    await CoreApp.createTablesFromSchema(SITES_APP_SCHEMA).catch(() => undefined);

    const config = { cachingStrategy: CoreDatabaseCachingStrategy.Eager };
    const table = new CoreDatabaseTableProxy<CoreSiteDBRecord>(config, CoreApp.getDB(), SITES_TABLE_NAME);
    await table.initialize();
    this.table.setInstance(table);
  }

  /** Makes the id of an account from the address and the user name that the site itself sends. */
  createSiteID(siteUrl: string, username: string): string {
    return Md5.hashAsciiStr(siteUrl + username);
  }

  async addSite({ id, siteUrl, token, privateToken, info, config, oauthId }: NewAccount): Promise<void> {
    // stored first, as an account without its tokens could not be used
    await Promise.all([this.storeTokens(id, token, privateToken), this.storeAccessKey(id, info)]);
    await this.table.insert({
      id,
      siteUrl,
      token: '',
      privateToken: '',
      info: siteInfoToText(info),
      config: config && JSON.stringify(config),
      loggedOut: 0,
      oauthId,
    });
  }

  async hasSites(): Promise<boolean> {
    return !(await this.table.isEmpty());
  }

  async getSites(ids?: string[]): Promise<CoreSiteBasicInfo[]> {
    const rows = await this.table.getMany();
    return rows.filter(({ id }) => !ids || ids.includes(id)).map(toBasicInfo);
  }

  async getSortedSites(ids?: string[]): Promise<CoreSiteBasicInfo[]> {
    const sites = await this.getSites(ids);
    return sites
      .map((site) => ({
        site,
        keys: [CoreTextUtils.cleanTags(site.siteName), site.siteUrlWithoutProtocol, site.fullname ?? ''].map((key) =>
          key.toLowerCase().trim(),
        ),
      }))
      .sort((a, b) => a.keys.reduce((order, key, index) => order || key.localeCompare(b.keys[index]), 0))
      .map(({ site }) => site);
  }

  async getSitesIds(): Promise<string[]> {
    return (await this.table.getMany()).map(({ id }) => id);
  }

  async getLoggedInSitesIds(): Promise<string[]> {
    return (await this.table.getMany({ loggedOut: 0 })).map(({ id }) => id);
  }

  // The current account.

  async storeCurrentSiteId(siteId: string): Promise<void> {
    await CoreConfig.set(CURRENT_SITE_ID, siteId);
  }

  async getStoredCurrentSiteId(): Promise<string> {
    await this.migrateCurrentSiteLegacyTable();
    return CoreConfig.get<string>(CURRENT_SITE_ID);
  }

  async removeStoredCurrentSite(): Promise<void> {
    await CoreConfig.delete(CURRENT_SITE_ID);
  }

  /** Earlier versions stored the current account in a table of its own. */
  async migrateCurrentSiteLegacyTable(): Promise<void> {
    if (await CoreConfig.get(CURRENT_SITE_MIGRATED, 0)) return;

    try {
      const db = CoreApp.getDB();
      const { siteId } = await db.getRecord<{ siteId: string }>(CURRENT_SITE_LEGACY_TABLE, {});
      await CoreConfig.set(CURRENT_SITE_ID, siteId);
      await CoreApp.deleteTableSchema(CURRENT_SITE_LEGACY_TABLE);
      await db.dropTable(CURRENT_SITE_LEGACY_TABLE);
    } catch {
      // most devices have never had this table
    } finally {
      await CoreConfig.set(CURRENT_SITE_MIGRATED, 1);
    }
  }

  // Tokens.

  async storeTokens(siteId: string, token: string, privateToken = ''): Promise<void> {
    await this.secureStorage().store({ token, privateToken }, siteId);
  }

  /** Stores the key that opens the user's files without a login. */
  async storeAccessKey(siteId: string, { userprivateaccesskey: accessKey = '' }: CoreSiteInfo): Promise<void> {
    await this.secureStorage().store({ accessKey }, siteId);
  }

  async getTokens(siteId: string): Promise<CoreSiteTokens> {
    const { token = '', privateToken } = await this.secureStorage().get(['token', 'privateToken'], siteId);
    return { token, privateToken };
  }

  async deleteTokens(siteId: string): Promise<void> {
    await this.secureStorage().deleteCollection(siteId);
  }

  /**
   * Adds the tokens to the record of an account. They may be in the secure storage or, from earlier versions, in the
   * record itself.
   */
  async loadSiteTokens(row: CoreSiteDBRecord): Promise<CoreSiteDBRecord> {
    if (row.token) return row;

    const {
      token = '',
      privateToken = '',
      accessKey,
    } = await this.secureStorage().get(['token', 'privateToken', 'accessKey'], row.id);
    // Inserted into the text, as that is faster than parsing it here: the text is long, and will be parsed once more.
    const info = accessKey
      ? row.info?.replace(/^\{(?=")/, () => `{"userprivateaccesskey":${JSON.stringify(accessKey)},`)
      : row.info;
    // Backups of a device don't contain the secure storage. After a restore, the tokens are missing, and the user has
    // to log in again.
    return { ...row, token, privateToken, info, loggedOut: token ? row.loggedOut : 1 };
  }

  async moveTokensToSecureStorage(): Promise<void> {
    const rows = await this.table.getMany();
    const moved = await Promise.all(
      rows.filter(({ token, privateToken }) => token || privateToken).map((row) => this.moveTokens(row)),
    );
    if (moved.includes(false)) throw new CoreError('Some tokens could not be moved to the secure storage.');
  }

  /** Moves the tokens of an account to the secure storage. If that fails, they stay where they are. */
  private async moveTokens({ id, token, privateToken }: CoreSiteDBRecord): Promise<boolean> {
    try {
      await this.storeTokens(id, token, privateToken);
      await this.table.update({ token: '', privateToken: '' }, { id });
      return true;
    } catch (error) {
      this.logger.error(`Error storing tokens in secure storage for site ${id}`, error);
      return false;
    }
  }

  private secureStorage() {
    return CoreNative.plugin('secureStorage');
  }
}

/** The site information as text, without secrets and without what the site object adds. */
export function siteInfoToText(info: CoreSiteInfo): string {
  return JSON.stringify({ ...info, functionsByName: undefined, userprivateaccesskey: undefined });
}

function toBasicInfo({ id, siteUrl, info: text, loggedOut }: CoreSiteDBRecord): CoreSiteBasicInfo {
  const info = text ? CoreTextUtils.parseJSON<Partial<CoreSiteInfo>>(text, {}) : {};
  return {
    id,
    siteUrl,
    siteUrlWithoutProtocol: siteUrl.replace(/^https?:\/\//, '').toLowerCase(),
    fullname: info.fullname,
    firstname: info.firstname,
    lastname: info.lastname,
    siteName: info.sitename,
    userpictureurl: info.userpictureurl,
    siteHomeId: info.siteid || 1,
    loggedOut: !!loggedOut,
  };
}
