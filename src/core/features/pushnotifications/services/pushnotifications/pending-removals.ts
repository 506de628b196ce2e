import { Injectable } from '@angular/core';
import { asyncInstance } from '@/core/classes/async-instance';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteInfo } from '@/core/classes/site/types';
import { CoreNative } from '@/core/features/native/services/native';
import { siteInfoToText } from '@/core/services/sites/accounts';
import { CoreSitesFactory } from '@/core/services/sites/factory';
import { CoreTextUtils } from '@/core/services/text-utils';
import { type CorePushNotificationsPendingUnregisterDBRecord as PendingRecord, PENDING_UNREGISTER_TABLE } from '../database';
import { openAppTable } from './app-table';

/** Of its own: what the device keeps for an account goes with the account. */
const collectionOf = (siteId: string): string => `push-unregister-${siteId}`;

/** Keeps accounts that have left the device until their sites know it. Their tokens are in the secure storage. */
@Injectable({ providedIn: 'root' })
export class CorePushNotificationsPendingRemovals {
  private readonly table = asyncInstance(() => openAppTable<PendingRecord, 'siteid'>(PENDING_UNREGISTER_TABLE, ['siteid']));

  async add(site: CoreSite): Promise<void> {
    const siteid = site.getId();
    const info = site.getInfo();
    await this.storage.store({ token: site.getToken() }, collectionOf(siteid));
    await this.table.insert({ siteid, siteurl: site.getURL(), token: '', info: info ? siteInfoToText(info) : '' });
  }

  /** @param token Whose removal is meant: a newer one of the same account stays. Default: any. */
  async delete(siteid: string, token?: string): Promise<void> {
    const row = await this.table.getOneByPrimaryKey({ siteid }).catch(() => undefined); // mostly there is none
    if (!row || (token !== undefined && await this.readToken(row) !== token)) return;
    await this.table.deleteByPrimaryKey({ siteid });
    await this.storage.deleteCollection(collectionOf(siteid));
  }

  /** Site objects for those accounts, or for one of them. */
  async getSites(siteId?: string): Promise<CoreSite[]> {
    const rows = await this.table.getMany(siteId ? { siteid: siteId } : undefined);
    return Promise.all(rows.map(async (row) => {
      const info = row.info ? CoreTextUtils.parseJSON<CoreSiteInfo | undefined>(row.info, undefined) : undefined;
      return CoreSitesFactory.makeSite(row.siteid, row.siteurl, await this.readToken(row), info);
    }));
  }

  private get storage() {
    return CoreNative.plugin('secureStorage');
  }

  private async readToken({ siteid, token }: PendingRecord): Promise<string> {
    return token || (await this.storage.get(['token'], collectionOf(siteid)))['token'] || '';
  }
}
