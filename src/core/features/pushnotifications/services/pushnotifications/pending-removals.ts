import { Injectable } from '@angular/core';
import { asyncInstance } from '@/core/classes/async-instance';
import type { CoreSite } from '@/core/classes/site/site';
import type { CoreSiteInfo } from '@/core/classes/site/types';
import { CoreNative } from '@/core/features/native/services/native';
import { siteInfoToText } from '@/core/services/sites/accounts';
import { CoreSitesFactory } from '@/core/services/sites/factory';
import { CoreTextUtils } from '@/core/services/text-utils';
import {
  type CorePushNotificationsPendingUnregisterDBRecord as PendingRecord,
  PENDING_UNREGISTER_TABLE,
} from '../database';
import { openAppTable } from './app-table';

/** Name of the secure storage for a token. It isn't that of the account, which is deleted with the account. */
const collectionOf = (siteId: string): string => `push-unregister-${siteId}`;

/**
 * Stores accounts that were deleted from the device until their sites know it. Their tokens are in the secure storage.
 */
@Injectable({ providedIn: 'root' })
export class CorePushNotificationsPendingRemovals {
  private readonly table = asyncInstance(() =>
    openAppTable<PendingRecord, 'siteid'>(PENDING_UNREGISTER_TABLE, ['siteid']),
  );

  async add(site: CoreSite): Promise<void> {
    const siteid = site.getId();
    const info = site.getInfo();
    await this.storage.store({ token: site.getToken() }, collectionOf(siteid));
    await this.table.insert({ siteid, siteurl: site.getURL(), token: '', info: info ? siteInfoToText(info) : '' });
  }

  /**
   * @param token Only deletes the record with this token, as the same account may have been added and deleted again. By
   * default, any record of the account.
   */
  async delete(siteid: string, token?: string): Promise<void> {
    // most accounts have no such record
    const row = await this.table.getOneByPrimaryKey({ siteid }).catch(() => undefined);
    if (!row || (token !== undefined && (await this.readToken(row)) !== token)) return;
    await this.table.deleteByPrimaryKey({ siteid });
    await this.storage.deleteCollection(collectionOf(siteid));
  }

  /** Creates site objects for these accounts, or for one of them. */
  async getSites(siteId?: string): Promise<CoreSite[]> {
    const rows = await this.table.getMany(siteId ? { siteid: siteId } : undefined);
    return Promise.all(
      rows.map(async (row) => {
        const info = row.info ? CoreTextUtils.parseJSON<CoreSiteInfo | undefined>(row.info, undefined) : undefined;
        return CoreSitesFactory.makeSite(row.siteid, row.siteurl, await this.readToken(row), info);
      }),
    );
  }

  private get storage() {
    return CoreNative.plugin('secureStorage');
  }

  private async readToken({ siteid, token }: PendingRecord): Promise<string> {
    return token || (await this.storage.get(['token'], collectionOf(siteid)))['token'] || '';
  }
}
