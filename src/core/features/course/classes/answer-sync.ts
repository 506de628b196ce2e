import { CoreNetworkError } from '@/core/classes/errors/network-error';
import { CoreNetwork } from '@/core/services/network';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { CoreCourseLogHelper } from '../services/course-log-helper';
import type { CoreCourseModulePrefetchHandler } from '../services/course-module-prefetch-delegate';
import { CoreCourseActivitySyncBaseProvider, type CoreCourseActivityTable } from './activity-sync';

export interface CoreCourseAnswerSyncResult {
  warnings: string[];
  /** Whether something was sent, or dropped. */
  updated: boolean;
}

/** A row of the table in which the answers wait. */
export interface CoreCourseStoredAnswer {
  userid: number;
  /** Of the activity. */
  name: string;
}

/** What a type of activity in which everybody has one answer says about itself. */
export interface CoreCourseAnswerSyncSettings {
  /** To which the views belong that wait on the device. */
  component: string;
  /** All of them, for the log. */
  title: string;
  prefetchHandler: CoreCourseModulePrefetchHandler;
}

/** Base of the syncs of activities in which everybody has one answer. */
export abstract class CoreCourseAnswerSyncBaseProvider<Row extends CoreCourseStoredAnswer>
  extends CoreCourseActivitySyncBaseProvider<CoreCourseAnswerSyncResult> {
  protected abstract readonly settings: CoreCourseAnswerSyncSettings;
  protected abstract override readonly tables: readonly [CoreCourseActivityTable<Row>];

  protected abstract send(row: Row, siteId: string): Promise<void>;
  /** Tells the pages that an answer was sent, or dropped, in the background. */
  protected abstract tell(id: number, userId: number, warnings: string[], siteId: string): void;
  /** An empty answer is left alone. */
  protected isEmpty?(row: Row): boolean;
  /** To be filled when the site has more to be asked for again than `send` sees to. Never stops the sync. */
  protected invalidateAfterSync?(row: Row, siteId: string): Promise<void>;

  getSyncId(id: number, userId: number): string {
    return `${id}#${userId}`;
  }

  /** @param force Whether to sync also what was synced a moment ago. */
  protected async syncAll(siteId?: string, force = false): Promise<void> {
    const [{ table, idColumn }] = this.tables;
    await this.syncOnSites(this.settings.title, async (site) => {
      const rows = await (await CoreSites.getSiteDb(site)).getAllRecords<Row>(table);
      await CoreUtils.allPromises(rows.map(async (row) => {
        const id = Number(row[idColumn as keyof Row]);
        const result = await this.syncUnlessDeleted(id, site, () => (
          force ? this.syncOne(id, row.userid, site) : this.syncOneIfNeeded(id, row.userid, site)
        ));
        if (result) await this.keepSyncWarnings(this.getSyncId(id, row.userid), result.warnings, site); // shown when it is opened
        if (result?.updated) this.tell(id, row.userid, result.warnings, site);
      }));
    }, siteId);
  }

  protected async syncOneIfNeeded(id: number, userId: number, siteId?: string): Promise<CoreCourseAnswerSyncResult | undefined> {
    return await this.isSyncNeeded(this.getSyncId(id, userId), siteId) ? this.syncOne(id, userId, siteId) : undefined;
  }

  /** @param userId Default: the site's own. */
  protected async syncOne(id: number, userId?: number, siteId?: string): Promise<CoreCourseAnswerSyncResult> {
    const site = await CoreSites.getSite(siteId);
    const user = userId ?? site.getUserId();
    return this.startSync(this.getSyncId(id, user), site.getId(), () => this.performSync(id, user, site.getId()));
  }

  protected async performSync(id: number, userId: number, siteId: string): Promise<CoreCourseAnswerSyncResult> {
    const result: CoreCourseAnswerSyncResult = { warnings: [], updated: false };
    const { component, prefetchHandler } = this.settings;
    const [table] = this.tables;
    await CoreUtils.ignoreErrors(CoreCourseLogHelper.syncActivity(component, id, siteId));

    const key = { [table.idColumn]: id, userid: userId };
    const db = await CoreSites.getSiteDb(siteId);
    const [row] = await db.getRecords<Row>(table.table, key);
    if (row && !this.isEmpty?.(row)) {
      if (!CoreNetwork.isOnline()) throw new CoreNetworkError();
      await this.sendStoredChange(result, row.name, { ...table, siteId, key }, (current) => this.send(current, siteId));
      await CoreUtils.ignoreErrors(this.invalidateAfterSync?.(row, siteId) ?? Promise.resolve());
      await this.prefetchInstanceAfterUpdate(prefetchHandler, id, siteId);
      await CoreUtils.ignoreErrors(this.setSyncTime(this.getSyncId(id, userId), siteId));
    }
    return result;
  }
}
